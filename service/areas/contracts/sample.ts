/*
 * Fills the sample with contracts: those of owners first, then the leases.
 */
import type { Sample } from '../../kernel/sample'
import { fillLeases } from './sampleLeases'
import { fillOwnerContracts } from './sampleOwners'

export const after = ['account', 'base', 'rooms']

export function fill(sample: Sample) {
  fillOwnerContracts(sample)
  fillLeases(sample)
}
