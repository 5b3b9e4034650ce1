/*
 * Takes a wage line from the request for confirmation to the signed confirmation. A clerk's
 * `sendWageToPer` sends the message; the person then opens the statement, uploads a signature
 * picture and confirms. The steps are tied together by stored data: `perWage` sets `shownAt` on
 * the line, `uploadPicByBase` records whose signature a picture is, and `perSureWage` compares the
 * two before it sets `sureTag`.
 */
import { workOvertimeApi } from '../../../src/api/workOvertimeApi'
import { monthHeading, wageTotalNames, type WageStatement } from '../../../src/records/wage'
import { inUse } from '../../kernel/kind'
import { reply, serve, serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { deleteMessages, notify } from '../../model/messages'
import { asWageClerk } from '../../model/wageRights'
import { wagePersonFields, wageSheetOf, wageLineTotals, wageLineKind } from './sheet'

/** A statement is for the person whose wages it names, and for nobody else. */
function ownLine(w: World, id: unknown) {
  const line = w.need(wageLineKind, id, '工资单不存在或已删除')
  return line.objPersonId === w.member?.id ? line : refuse('只能查看本人的工资单')
}

/**
 * Lists the line's own fee items first and then the totals, shaped like items with the key of the
 * total as their id. The totals are computed from the line at each call.
 */
function wageStatement(w: World, line: Doc): WageStatement {
  const { sureTag, empFeeList } = line
  const { objPersonName: empName, mobile, sysCode } = wagePersonFields(w, line)
  const totals = wageTotalNames.map(([key, fkFeeItemName]) => ({
    fkFeeItemId: key,
    fkFeeItemName,
    amount: wageLineTotals(line)[key],
    inputFlag: 0 as const,
    usingFlag: 3 as const,
  }))
  const yearMonth = monthHeading(wageSheetOf(w, line).yearMonthVal)
  return { empName, yearMonth, mobile, sysCode, sureTag, itemList: [...empFeeList, ...totals] }
}

const png = /^data:image\/png;base64,([\w+/]+=*)$/

serveTo(asWageClerk, workOvertimeApi, {
  sendWageToPer({ ids = [] }, w) {
    if (!ids.length) refuse('没有待确认的人员')
    for (const id of ids) {
      const line = w.need(wageLineKind, id, '该人员不在工资单中，请刷新后重试')
      if (line.sureTag) continue // confirmed since the page was opened
      // Checked only after `sureTag`, so that somebody who confirmed and then left doesn't block
      // the request for the others.
      const person = w.get('EnterpriseEmp', line.objPersonId)
      if (!person || !inUse(person))
        refuse(
          `${wagePersonFields(w, line).objPersonName}已离职，收不到信息，请点其姓名下的“手动确认”；无需发放的，点右侧图标移除`,
        )
      const month = monthHeading(wageSheetOf(w, line).yearMonthVal)
      // Messages about the line are removed first, so that sending again doesn't leave two
      // requests.
      deleteMessages(w, line.id)
      notify(w, line.objPersonId, {
        source: 1,
        header: '工资单确认',
        message: `您${month}的工资单已生成，请核对并签名确认`,
        fkBillId: line.id,
        sourceUrl: `/pagesD/salary/salaryConfirm?retId=${line.id}`,
      })
    }
  },
})
serve(workOvertimeApi, {
  perWage({ retId }, w) {
    const line = ownLine(w, retId)
    // without a new revision, so that a form in which the wages are being changed isn't refused
    if (!line.sureTag && !line.shownAt) w.store.write(w.team, wageLineKind, { ...line, shownAt: w.now })
    return wageStatement(w, line)
  },
  uploadPicByBase({ baseCode }, w) {
    // The first element is the whole match; the second is the base64 text without its prefix. A
    // missing `baseCode` becomes the text "undefined", which doesn't match and is refused.
    const [, text] = png.exec(String(baseCode)) ?? refuse('签名图片不正确，请重新签名')
    const msg = w.files.save(Buffer.from(text!, 'base64'), 'signature.png', 'picture')
    w.add('Signature', { path: msg, empId: w.member?.id })
    return reply(null, { msg })
  },
  /** Accepts only the user's own signature, given after the current amounts were shown. */
  perSureWage({ retId, imgPath }, w) {
    const line = ownLine(w, retId)
    if (line.sureTag) refuse('该工资单已确认')
    // The path alone isn't enough, since it could name a colleague's picture.
    const signature = w.by('Signature', 'path', imgPath).find(({ empId }) => empId === w.member!.id)
    if (!signature) refuse('请签名')
    if (!line.shownAt || signature.createTime < line.shownAt) refuse('工资明细已变更，请核对后重新签名')
    // `line` still lacks `sureTag` here, so `wagePersonFields` reads the card. Storing its values
    // fixes them: from now on it returns those of the line, even if the card changes.
    w.put(wageLineKind, line.id, {
      sureTag: 1,
      signPath: signature.path,
      signTime: w.now,
      ...wagePersonFields(w, line),
    })
  },
})
