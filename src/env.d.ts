import 'vant'
import type { toast, toastSuccess } from './shell/feedback'
import type { isLogin } from './utils/session'

declare module 'vue' {
  /** available in templates without import */
  interface ComponentCustomProperties {
    $Toast: typeof toast
    $ToastSuccess: typeof toastSuccess
    $isLogin: typeof isLogin
  }
  /** listeners that reach the root element of any component */
  interface AllowedComponentProps {
    onClick?: (event: MouseEvent) => unknown
  }
}
