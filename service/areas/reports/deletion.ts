import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { serveTo } from '../../kernel/serve'
import { refuse } from '../../kernel/world'
import { flows } from '../../model/flows'
import { writeLog } from '../../model/log'
import { erase } from '../../model/payments'
import { may } from '../../model/people'
import { discreet, flowRow } from './ledger'

serveTo((w) => may(w, '删除流水'), workOvertimeApi, {
  /** Whoever reads the log later finds no flow any more: it says which one it was. */
  delOhterFlow({ note, reqId, type }, w) {
    if (!note) refuse('请输入删除原因')
    if (Number(type) === 6) refuse('汇总的流水请逐条删除')
    const payment = w.need('Payment', reqId, '流水不存在或已删除')
    const flow = discreet(flows(w, { startTime: payment.cashDate, endTime: payment.cashDate })).find(
      ({ id }) => id === payment.id,
    )
    if (!flow) refuse('该流水未入账')
    const { cashDate, typeDesc, amount, objPersonName } = flowRow(w, flow)
    for (const { id } of flow.parts ?? [flow]) erase(w, id)
    writeLog(w, 'flow', `${note}（${[cashDate, objPersonName, `${typeDesc}${amount}元`].filter(Boolean).join('，')}）`)
  },
})
