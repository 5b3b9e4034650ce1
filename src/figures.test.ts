/*
 * Checks on many pages that each figure stands beside its own label, by planting recognisable
 * numbers in the service's answers. For each line of `pages`, the test gathers the fields it
 * names, opens the page through a wrapped `fetch` that swaps the values of those fields, turns the
 * line into a regular expression with the same numbers and matches it against the screen. The
 * wrapper reads `fields` and `said` anew with each answer, so both must be set before the page is
 * opened.
 */
import { expect, test, vi } from 'vitest'
import { openApp } from '../tests/app'

/**
 * The figures of each page by the names of the service's fields. "…" is anything, and `{type=1}` sets a field in the
 * answers. A page about one record shows the first of a kind, or a marked one of the sample. A new page with several
 * figures needs a line here.
 */
// prettier-ignore
const pages: [path: string, shows: string, record?: string][] = [
  ['pages/index/index', '{oneNumVal} 总房间数 {oneSizeVal} 总面积 {twoNumVal} 可租房源 {twoSizeVal} 可租面积 {threeNumVal} 预定房源 {threeSizeVal} 预定面积 {fourNumVal} 已租房源 {fourSizeVal} 已租面积'],
  ['pages/workbench/workbench', '截止本月应收 {amountShoundIn} 应收 {shoundInAllNum} 笔逾期 {shoundInNotNum} 笔 截止本月应付 {amountShoundOut} 应付 {shoundOutAllNum} 笔逾期 {shoundOutNotNum} 笔'],
  ['pagesA/handleRepaire/index', '未处理 {untreated} 处理中 {processing} 已处理 {processed}'],
  ['pagesA/stockManager/stockGoodsList', '可用库存 发货总数量 发货总金额 收货总数量 收货总金额 … {enableNums} {deliverNums} {deliverAmounts} {receiveNums} {receiveAmounts}'],
  ['pagesB/batch/decoration/batchAudit', '账单金额 {applyAmount} 已审金额 {flowAmountOk} … 本次审核 {flowAmountEnable}'],
  ['pagesB/decoration/base/index', '未支付装修费用 {staticAmountVal} 装修累计花费 {financeAmount} … {applyAmount} 装修对象 … 已审金额 {flowAmountOk}'],
  ['pagesB/delegateContarct/detail', '账单金额 {totalAmountAble} 确认金额 {totalAmountReal} 发起金额 {totalAmountPay} 财务付款 {auditAmount}', 'RentContract'],
  ['pagesB/pannel/agreementBill/agreementBill', '账单金额 {totalAmountAble} 复核金额 {totalAmountReal} 已收金额 {auditAmount} 未收金额 {totalAmountSurplus}'],
  ['pagesB/pannel/contractBill/contractBill', '账单金额 {totalAmountAble} 复核金额 {totalAmountReal} 已付金额 {auditAmount}'],
  ['pagesB/rentContarct/detail', '账单金额 {totalAmountAble} 确认金额 {totalAmountReal} 发起金额 {totalAmountPay} 财务收款 {auditAmount}', 'lease.main'],
  ['pagesB/rentContarct/payRecord', '账单金额 {totalAmountAble} 复核金额 {totalAmountReal} 已发起金额 {totalAmountPay} 未发起金额 {totalAmountSurplus} 确认收款金额 {auditAmount} … 客户支付金额 {planAmount} 实际到账金额 {payAmount} 手续费 {commission}', 'RentAgreementBill'],
  ['pagesB/rentHouse/rentHouseDetail', '押金： {dosAmount} 租金： {amount}', 'room.let'],
  ['pagesB/tranDeposit/detail', '转账金额 {transferAmount} 手续费 {commit} 到账金额 {amount}', 'RentTransfer'],
  ['pagesC/bill/rentBill/rentBillRecord', '汇总数量 {billNum} 账单金额 {amount} 已付金额 {billAmount}'],
  ['pagesC/borrow/borrow', '应付贷款(元) {outAmountVal} 应付贷款 {outNumVal} 笔 截止本月应收贷款(元) {inAmountVal} 应收借款 {inNumVal} 笔'],
  ['pagesC/borrow/detail', '未还 {totalAmountUn} 借款 {applyAmount} ，应还 {totalAmount} … 借入本金 {planAmount} 已收金额 {totalAmountPay} 未收金额 {totalAmountPayUn} … 应付本金 {planAmount} 应付利息 {interest} 应付总额 {amountReal} 实付本金 {planAmountSubmit} 实付利息 {interestSubmit} 实付总额 {amountSubmit}', 'RentLend'],
  ['pagesC/flow/ortherFlow', '{type=1} 收入 {amount}'],
  ['pagesC/flow/ortherFlow', '{type=2} 支出 {amount}'],
  ['pagesC/rentHouse/clearRent/detail', '押金 {deposit} 总支出 {totalAmountReal} … 抵扣账单 {paidDebts} 不再收取 {letOffDebts} 仍需收取 {leftDebts} 已发起金额 {totalAmountPay} 未发起金额 {totalAmountSurplus}', 'settlement.lease.pending'],
  ['pagesC/rentHouse/returnReceiveBill/returnReceiveBill', '客户支付金额 {planAmount} 手续费 {commission} 实际到账金额 {payAmount}'],
  ['pagesC/salary/salaryCharts', '税前所得 {comMoney} 月均 {avgMoney} 到手 {realMoney} 五险一金 {wxyjMoney} 个税 {gsMoney}'],
  ['pagesC/statistics/borrow/index', '本： {totalAmountPlan} 应： {totalAmountTotal} 已： {totalAmountOk} 未： {totalAmountUn} … 本： {amountPlan} 应： {amountTotal} 已： {amountOk} 未： {mountUn}'],
  ['pagesC/statistics/capitalAccount/index', '总资金 {inAmountVal} 净资产 {surplusAmountVal} 借出 {creditorAmountVal} 借入 {outAmountVal} 代管押金 {depositAmountVal} 付出押金 {placedAmountVal} … 本年盈亏 {surplusAmountVal}'],
  ['pagesC/statistics/capitalAccount/trend', '余额明细 … 月 {cash} 净资产 {netAssets} 借入 {inDebt} 借出 {outDebt} 代管押金 {deposits} 付出押金 {placed}'],
  ['pagesC/statistics/incomeExpensesFlow/index', '结余 {surplusAmountVal} 本月收入 {inAmountVal} 本月支出 {outAmountVal} … +{inAmountVal} -{outAmountVal}'],
  ['pagesC/statistics/ortherBill', '收入 {inAmountVal} 支出 {outAmountVal} 结余 {surplusAmountVal}'],
  ['pagesC/statistics/otherPay/index', '已报销 未报销 合计 {ordinary} {monopolize} {total}'],
  ['pagesC/statistics/ownerBill/index', '应付 已付 未付 … 年 {amountTotal} {amountOk} {amountUn}'],
  ['pagesC/statistics/propertyBill/index', '总金额 已付 未付 … 年 {amountTotal} {amountOk} {amountUn}'],
  ['pagesC/statistics/renterBill/index', '应收 已收 未收 … 年 {amountTotal} {amountOk} {amountUn}'],
  ['pagesC/statistics/shareholder/detail', '房间 {houseNum} 间 … 收 {inTotal} 支 {outTotal} 盈余 {surplusTotal}'],
  ['pagesC/statistics/shareholder/index', '收入合计 {totalInAmount} … 支出合计 {totalOutAmount}'],
  ['pagesC/statistics/ticket/index', '普票 专票 合计 … 月 {amountOrd} {amountMaj} {amountAll}'],
  ['pagesC/statistics/ticket/taxIndex', '增值及附加 所得税 其他税 合计 … 月 {taxOne} {taxTwo} {taxThree} {total}'],
  ['pagesC/ticket/detail', '租金单价 {rentPrice} 数量 {rentNum} 总计 {rentAmount} 物业单价 {propertyPrice} 数量 {propertyNum} 总计 {propertyAmount} 总金额 {totalAmount}', 'RentInvoiceApply'],
  ['pagesD/bill/payBill/batchPayBill', '{totalYS} 本月已付 {totalNot} 本月未付 … 总金额 {totalAmountReal} 已付款 {totalAmountPay} 未付款 {totalAmountSurplus}'],
  ['pagesD/bill/receiveBill/batchBill', '{totalYS} 本月已收 {totalNot} 本月未收 全部 {zero} 押金 {one} 租金 {two} 物业 {three} 其他 {five} 逾期 {seven} … 总金额 {totalAmountReal} 已收款 {totalAmountPay} 未收款 {totalAmountSurplus}'],
  ['pagesD/gather/send/index', '待审核总额 {amount} 已付 {amountSend}'],
  ['pagesD/otherPayReceive/index', '未支付 {treatFee} 已支付 {ceaseFee}'],
  ['pagesD/statistics/clientFollow/index', '带看数 沟通数 催款数 … {dcount} {gcount} {ccount}'],
  ['pagesD/statistics/decoration/index', '装修总费用 {totalApplyAmount} 已支付费用 {totalFinanceAmount} 未支付费用 {totalNotFinanceAmount} 基础装修单价 {totalBaseUnitPrice} 整体装修单价 {totalUnitPrice}'],
  ['pagesD/statistics/deposit/index', '应收账款 {inAmount} 应付账款 {outAmount} 应收应付差额 {totalAmount} … 收入 支出 结余 … {inAmount} {outAmount} {surAmount}'],
  ['pagesD/statistics/enterpriseStatistics/groupCharts', '收入 支出 盈余 … {in} {out} {surplus}'],
  ['pagesD/statistics/enterpriseStatistics/index', '收入金额 {totalMoney} 日均收入 {averageMoney}'],
  ['pagesD/statistics/incomeExpensesStatistics/index', '收 {amountIn} 支 {amountOut} 盈余 {amountSurplus} … 收入 支出 盈余 … 月 {amountTwoIn} {amountTwoOut} {amountTwoSurplus}'],
  ['pagesD/statistics/inOutBill/monthIncomeBill', '+{staticAmountVal} … 已收款'],
  ['pagesD/statistics/salary/index', '总金额 已付 未付 … 年 {totalMoney} {money} {notSentMoney}'],
  ['pagesD/superRight/deleteFlow', '收 {inTotal} 支 {outTotal} 余 {surTotal}'],
]

test('each figure is shown under its own label', async () => {
  const app = await openApp('pages/profile/profile')
  const { sample, root } = app.service
  const w = root.of(sample('team.main'))
  let fields: string[] = []
  let said: Record<string, string> = {}
  // replaces each of these fields in all answers by a number of its own
  const numberOf = (field: string) => 1001 + 7 * fields.indexOf(field)
  // Kept before the stub is set; inside the stub the name `fetch` would refer to the stub itself
  // and call it without end.
  const ask = fetch
  vi.stubGlobal('fetch', async (...asked: Parameters<typeof fetch>) => {
    const answer = await ask(...asked)
    // Matches a key whose value is a number or a numeric string: with `amount` as the first field,
    // `"amount":"1,200.00"` becomes `"amount":1001`. Text, null and lists stay as they are. The
    // lookahead leaves the comma or brace in place, and a field in neither `fields` nor `said`
    // gets its own text back.
    const text = (await answer.text()).replace(/"(\w+)":(-?[\d.]+|"-?[\d.,]+")(?=[,}])/g, (was, field) =>
      fields.includes(field) ? `"${field}":${numberOf(field)}` : said[field] ? `"${field}":${said[field]}` : was,
    )
    // The body of `answer` has been read and can't be read again, so a new response is made, with
    // the status and headers of the old one.
    return new Response(text, answer)
  })
  for (const [path, shows, record] of pages) {
    // Takes `{amount}` but not `{type=1}`, as `=` isn't a word character. A field named twice
    // stays twice in the list, but `indexOf` finds its first place, so it keeps one number:
    // `{inAmountVal} {outAmountVal} {inAmountVal}` gives 1001, 1008 and 1001.
    fields = Array.from(shows.matchAll(/\{(\w+)\}/g), ([, field]) => field!)
    // A value set here goes into the JSON without quotes, and only where the answer already has
    // the field with a number.
    said = Object.fromEntries(Array.from(shows.matchAll(/\{(\w+)=(\w+)\}/g), ([, field, value]) => [field, value]))
    // `w.all` is tried first, for a kind of record, and `sample` supplies the id when that finds
    // none. Without a `record`, the id is undefined.
    await app.open(`/${path}`, { id: record && (w.all(record)[0]?.id ?? sample(record)), showOpt: 2 })
    // The order of the steps matters. Brackets and plus signs are escaped first, because a later
    // step inserts brackets with a meaning of their own. The ellipsis goes before the spaces and
    // takes those around it along, so that it may skip digits; a space left over becomes `\D*`,
    // which may not, so a wrong number after a label fails. `收入 {amount}` thus becomes
    // `收入\D*1,?001(?:\.00)?`, which fits 1001, 1,001 and 1,001.00.
    const pattern = shows
      .replace(/\{\w+=\w+\} /g, '')
      .replace(/[()+]/g, '\\$&')
      .replace(/ ?… ?/g, '[^]*?')
      .replace(/\{(\w+)\}/g, (_, field) => `${numberOf(field).toLocaleString('en').replace(',', ',?')}(?:\\.00)?`)
      .replace(/ /g, '\\D*')
    // The path is given as the message, since one test covers all the pages and would not tell
    // otherwise which one failed.
    expect(app.screen(), path).toMatch(new RegExp(pattern))
    await app.back()
  }
})
