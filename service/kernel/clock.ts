import dayjs from 'dayjs'

/** The service's time. Sample data is made with the clock set back; tests choose their day. */
export class Clock {
  private ahead = 0

  /** From now on it is this time, and goes on from there. */
  set(time: string) {
    this.ahead = dayjs(time.length > 10 ? time : `${time} 09:00:00`).diff(dayjs())
  }
  reset() {
    this.ahead = 0
  }
  get time() {
    return dayjs().add(this.ahead, 'ms')
  }
  get now() {
    return this.time.format('YYYY-MM-DD HH:mm:ss')
  }
  get today() {
    return this.time.format('YYYY-MM-DD')
  }
}
