import { createHash } from 'node:crypto'
import { leaseApi } from '../../../src/api/leaseApi'
import { newfunctionApi } from '../../../src/api/newfunctionApi'
import type { Side } from '../../../src/records/billPlan'
import { contractName, contractStates } from '../../../src/records/contract'
import { serveTo } from '../../kernel/serve'
import type { World } from '../../kernel/world'
import { sides } from '../../model/contractBills'
import { keepsPapers, seesPapers } from '../../model/people'
import { factsOf } from './document/facts'
import { pdf } from './document/pdf'
import { contractText } from './document/text'
import { word } from './document/word'

/** Whether a stored PDF is missing, or has only its first bytes, as earlier versions wrote it on Node 26. */
const isBroken = (w: World, path: string) => (w.files.read(path)?.file?.size ?? 0) < 1000

/**
 * Returns the path of a contract's PDF, beside which the Word document lies. Both are written again if the contract's
 * data has changed. After the signing it never does, so an old contract keeps its wording.
 */
function writeDocument(w: World, side: Side, reqId: unknown, anew = false): string {
  const contract = w.need(sides[side].kind, reqId)
  const facts = factsOf(w, side, contract)
  const mark = createHash('sha256').update(JSON.stringify(facts)).digest('base64')
  const last = w.by('ContractDocument', 'contractId', contract.id).at(-1)
  if (last?.mark === mark && !isBroken(w, last.path) && !(anew && contract.status === contractStates.draft))
    return last.path
  const text = contractText(side, facts)
  // the name as in the text, since a draft's record keeps a tenant's former name
  const path = `${w.files.saveDocument(contractName(facts.person.name), { '.pdf': pdf(text), '.docx': word(text) })}.pdf`
  w.add('ContractDocument', { contractId: contract.id, path, mark })
  return path
}

const makeDocument = (side: Side) => (body: Record<string, any>, w: World) =>
  void writeDocument(w, side, body.reqId, true)
const findDocument = (side: Side) => (body: Record<string, any>, w: World) => ({
  retId: `/files/${writeDocument(w, side, body.reqId)}`,
})

serveTo(keepsPapers, newfunctionApi, {
  createDocAgreementById: makeDocument('lease'),
  createDocContractById: makeDocument('owner'),
})
serveTo(seesPapers, leaseApi, {
  downPdfAgreementById: findDocument('lease'),
  downPdfContractById: findDocument('owner'),
})
