/** The kinds of certificate that the operator publishes. */
export const certificates = [
  { name: '软著', field: 'softNess' },
  { name: '商标', field: 'trademark' },
  { name: 'ICP备案', field: 'icp' },
  { name: '营业执照', field: 'businessLicense' },
  { name: '增值电信经营业务许可证', field: 'serviceLicense' },
] as const
