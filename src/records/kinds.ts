/**
 * Which record type the service's documents of a kind have. The file of a record adds its own:
 *
 *     declare module './kinds' { interface Kinds { RentBuilding: Building } }
 */
export interface Kinds {}
