import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { Side, Terms } from '../../../src/records/billPlan'
import { serveTo } from '../../kernel/serve'
import type { Doc } from '../../kernel/store'
import { refuse, type World } from '../../kernel/world'
import { sides } from '../../model/contracts'
import { letsRooms, seesDeals } from '../../model/people'
import { pdf } from './document/pdf'
import { contractText } from './document/text'
import { word } from './document/word'

type Body = Record<string, any>

/** Writes the contract down as it is now. */
const make = (side: Side) => (body: Body, w: World) => {
  const contract = w.need(sides[side].kind, body.reqId) as Doc & Terms
  const text = contractText(w, side, contract)
  const path = w.files.saveDocument(contract.name, { '.pdf': pdf(text), '.docx': word(text) })
  w.add('ContractDocument', { contractId: contract.id, path: `${path}.pdf` })
}

/** Where its PDF was written last; the Word document lies beside it. */
const find = (side: Side) => (body: Body, w: World) => {
  const contract = w.need(sides[side].kind, body.reqId)
  const written = w.by('ContractDocument', 'contractId', contract.id).at(-1)
  return written ? { retId: `/files/${written.path}` } : refuse('请先生成电子合约')
}

serveTo(letsRooms, newfunctionApi, { createDocAgreementById: make('lease'), createDocContractById: make('owner') })
serveTo(seesDeals, leaseApi, { downPdfAgreementById: find('lease'), downPdfContractById: find('owner') })
