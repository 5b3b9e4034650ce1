/** The house or estate that rooms lie in. What it charges is proposed for its new rooms. */
export interface RentBuilding {
  id?: string
  name: string
  /** begins the numbers of its rooms */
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
  /** owners' rooms, and devices */
  houseNum?: number
  deviceNum?: number
}
