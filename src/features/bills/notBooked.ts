import { minus, price, type Amount } from '@/utils/money'

/** What of registered money has not been booked on an account yet, beside a figure that holds all of it. */
export function notBooked(registered?: Amount, booked?: Amount) {
  const rest = minus(registered, booked)
  return rest > 0 ? `其中${price(rest)}待入账` : ''
}
