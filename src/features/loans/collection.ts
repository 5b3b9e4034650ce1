import { minus, round, type Amount } from '@/utils/money'

/** What arrives once the channel has kept its fee. */
export const arrived = ({ planAmount, commission }: { planAmount?: Amount; commission?: Amount }) =>
  round(minus(planAmount, commission))
