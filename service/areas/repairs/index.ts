/*
 * Connects repair categories and renovation records to the general handlers for lists and changes.
 * Lists are open through `serve`, while changes need what `mends` demands. Importing `./reports`
 * runs that module for its effects alone.
 */
import { appApi } from '../../../src/api/appApi'
import { add, edit, declareKind, list, remove } from '../../kernel/kind'
import { serve, serveTo } from '../../kernel/serve'
import { mends } from '../../model/people'
import { roomName } from '../../model/rooms'
import './reports'

declareKind('RentHousingRenovation', {
  search: ['fkHousingName', 'checkAndAcceptNotes'],
  // Gives the message if no room is chosen, otherwise `false`.
  check: ({ fkHousingId }) => !fkHousingId && '请选择装修房源',
  view({ fkHousingId }, w) {
    const room = w.get('RentHousing', fkHousingId)
    return room ? { fkHousingName: roomName(w, room) } : {}
  },
})

serve(appApi, {
  getRentWarrantyCategory: list('RentWarrantyCategory'),
  // Requests name the room `homeId`, but the records store it as `fkHousingId`.
  getRentHousingRenovationList: ({ homeId, ...query }, w) =>
    list('RentHousingRenovation')({ ...query, fkHousingId: homeId }, w),
})
serveTo(mends, appApi, {
  addRentWarrantyCategory: add('RentWarrantyCategory'),
  updateRentWarrantyCategory: edit('RentWarrantyCategory'),
  deleteRentWarrantyCategory: remove('RentWarrantyCategory'),
  addRentHousingRenovation: add('RentHousingRenovation'),
  updateRentHousingRenovation: edit('RentHousingRenovation'),
  deleteRentHousingRenovation: remove('RentHousingRenovation'),
})
