/** A building or estate with rooms. Its rates are presets for new rooms. */
export interface RentBuilding {
  id?: string
  name: string
  /** prefix of its rooms' numbers */
  simpleName: string
  /** the district's code and name */
  areaName?: string
  areaNameShow?: string
  address: string
  lat?: number
  lng?: number
  propertyRate?: string | number
  waterRate?: string | number
  waterRateOther?: string | number
  electricRate?: string | number
  /** 0: deleted */
  status?: number
  source?: number
  /** number of owners' rooms, and of devices */
  houseNum?: number
  deviceNum?: number
}
