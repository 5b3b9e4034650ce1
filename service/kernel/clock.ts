import dayjs from 'dayjs'

/** The service's clock. Sample data sets it back; tests choose a day. */
export class Clock {
  private ahead = 0

  /** Sets the clock, which then runs on. */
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
