interface ImportMetaEnv {
  readonly VITE_TYPE: 'APP' | 'WEB'
  readonly VITE_TIQ_HOST: string
  readonly VITE_TIQ_HTTP_PROTOCOL: string
  readonly VITE_TIQ_HTTP_PORT: string
  readonly VITE_TIQ_WS_PROTOCOL: string
  readonly VITE_TIQ_WS_PORT: string
  readonly VITE_TIQ_CLIENT: string
  readonly VITE_TIQ_NAME: string
  readonly VITE_TIQ_SOUND_PATH: string
  readonly VITE_TIQ_FACES_PATH: string
  readonly VITE_TEST_MODE: string
  readonly VITE_AMAP_ADDRESS: string
  readonly VITE_AMAP_KEY: string
  readonly VITE_AMAP_SECURITY_CODE: string
}
