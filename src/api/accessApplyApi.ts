import { endpoints } from './endpoints'

/** Applications for door access and scan-to-open. */
export const accessApplyApi = endpoints({
  lcdopenpre: '/app/wmj/lcdopenpre',
  lcdopen: '/app/wmj/lcdopen',
  applyAdd: '/app/wmjUser/apply',
  isApplyRight: '/app/wmj/tokenApply',
  applyList: '/app/wmjUser/applyList',
  applyagree: '/app/wmjUser/applyagree',
  getCodeSharePicPath: { get: '/app/wmj/getCodeSharePicPath' },
})
