/*
 * Lists the menu entries for invoices in two groups; applications.ts finds 发票审核 by its name, so
 * both must match.
 */
import { group } from '../../model/menu'

export const menu = [
  ...group('审核', [['发票审核', 'TicketsChecked', 'pagesC/batch/ticket/batchAudit']]),
  ...group('发票', [
    ['发票申请', 'Ticket', 'pagesC/ticket/ticket'],
    ['发票作废', 'InvalidFiles', 'pagesD/auditRecord/ticketAudit'],
    ['发票统计', 'ChartRing', 'pagesC/statistics/ticket/index'],
    ['纳税统计', 'Percentage', 'pagesC/statistics/ticket/taxIndex'],
  ]),
]
