import type { DeviceSession } from '@/types'
import { path } from '@/utils/path'
import { FetchRequest } from './FetchRequest'

const url = '/tiq/server/sessions'

/** The devices on which the user is signed in. */
export const listMySessions = () => FetchRequest.get<DeviceSession[]>(`${url}/my`, true)

export const kickSessionDevice = (deviceId: string) =>
  FetchRequest.post(url + path`/kick?deviceId=${deviceId}`, '', true)
