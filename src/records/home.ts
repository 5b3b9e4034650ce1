type Group = 'one' | 'two' | 'three' | 'four'

/** Rooms for the home page, ready to be read: all, vacant, reserved and let, each with the page behind them. */
export type RoomFigures = Record<`${Group}${'NumVal' | 'SizeVal' | 'NumUrl'}`, string | number>
