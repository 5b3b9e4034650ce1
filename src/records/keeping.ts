/** The kinds of records that have a responsible member, in the order of their codes, which begin with 1. */
export const keptKinds = ['业主合约', '出租合约', '业主', '租客'] as const
