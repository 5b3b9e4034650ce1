/**
 * The kinds of records that have a responsible member, in the order of their codes, which begin with 1. `field` names
 * that member in the record; `measure` is the word for counting the records.
 */
export const keptKinds = [
  { kind: 'RentContract', field: 'fkDefEmp', name: '业主合约', measure: '份' },
  { kind: 'RentAgreement', field: 'fkDefEmp', name: '出租合约', measure: '份' },
  { kind: 'RentOwner', field: 'fkEnterpriseEmp', name: '业主', measure: '位' },
  { kind: 'RentTenant', field: 'fkEnterpriseEmp', name: '租客', measure: '位' },
] as const
