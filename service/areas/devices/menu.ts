/*
 * Groups the two device pages under one heading of the menu.
 */
import { group } from '../../model/menu'

export const menu = group('智能设备', [
  ['智能设备', 'Devices', 'pagesA/mindDevice/index'],
  ['门禁设备', 'ElectronicDoorLock', 'pagesA/mindDevice/doorIndex'],
])
