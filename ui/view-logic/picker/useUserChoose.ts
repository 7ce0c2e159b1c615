import type { UserChooseProps } from './userPickerOptions'
import { useUserChooseSelection } from './useUserChooseSelection'
import { useUserChooseSources } from './useUserChooseSources'

/** The state of `ChooseBox`. */
export function useUserChoose(props: UserChooseProps) {
  const selection = useUserChooseSelection(props)
  return { ...selection, ...useUserChooseSources(props, selection) }
}
