import { minus, price, type Amount } from '@/utils/money'

/** A note on the registered amount that has not been booked yet, beside a figure that includes it. */
export function notBookedNote(registered?: Amount, booked?: Amount) {
  const rest = minus(registered, booked)
  return rest > 0 ? `其中${price(rest)}待入账` : ''
}
