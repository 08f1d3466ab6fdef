// What banks charge, and the agreements under which they take card payments.
import { PLAIN_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import { toEngineBankCost } from '#shared/banka/kredi/records.ts';
import { bankCostReport, bankCostTotals } from '#shared/banka/maliyet/bank-costs.ts';
import {
  type BankCostReport,
  bankCostsReport,
  costContracts,
  merchantContracts,
} from '#shared/contracts/banka/costs.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import type { NewRecord } from '../../db/history/save.ts';
import { bankCosts, merchants, products } from '../../db/schema/index.ts';
import { listBankCosts } from '../../db/stores/banka/bank-costs.ts';
import { listMerchants } from '../../db/stores/banka/merchants.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { loadLabeler } from '../risk/risk-data.ts';
import { assertBank, assertLink } from './references.ts';
import { listFilter, recordWriter } from './writer.ts';

export function registerCostService(router: Router): void {
  router.handle(costContracts.list, (input, ctx) =>
    listBankCosts(ctx.db, listFilter(ctx, input, PLAIN_STATUSES)),
  );
  // The year is derived here and in the update below, so it follows costDate on each save. A
  // status change moves no date and goes straight to the writer.
  router.handle(costContracts.create, (input, ctx) => costWriter.create(withYear(input), ctx));
  router.handle(costContracts.update, (input, ctx) => costWriter.update(withYear(input), ctx));
  router.handle(costContracts.setStatus, costWriter.setStatus);
  router.handle(bankCostsReport, computeBankCostReport, { aside: true });
  router.handle(merchantContracts.list, (input, ctx) =>
    listMerchants(ctx.db, listFilter(ctx, input, PLAIN_STATUSES)),
  );
  router.handle(merchantContracts.create, merchantWriter.create);
  router.handle(merchantContracts.update, merchantWriter.update);
  router.handle(merchantContracts.setStatus, merchantWriter.setStatus);
}

/**
 * parseInt stops at the first hyphen, so '2026-01-05' gives 2026. No Date object is involved, and
 * no time zone can shift a cost of 1 January into the year before.
 */
const withYear = <Cost extends { costDate: string }>(cost: Cost) => ({
  ...cost,
  year: Number.parseInt(cost.costDate, 10),
});

const costWriter = recordWriter({
  table: bankCosts,
  subject: 'Maliyet kaydı',
  open: ['aktif'],
  check(ctx, values, stored): undefined {
    // A correction may move a cost from one month to another and alters both, so the stored date
    // and the new one must each lie in an open month. On creation both entries are the new values.
    for (const { costDate } of [stored ?? values, values]) ctx.assertMonthOpen(values.companyId, costDate);
    assertBank(ctx, values, stored);
    assertLink(ctx, values, 'linkedProductId', products, 'Bağlanacak kredi bu şirkette');
  },
  // The new status isn't looked at: archiving and reactivating are both refused once the month is
  // closed.
  checkStatus: (ctx, { companyId, costDate }) => ctx.assertMonthOpen(companyId, costDate),
});

export function computeBankCostReport(
  { year, ...input }: InputOf<typeof bankCostsReport>,
  ctx: Pick<HandlerContext, 'db' | 'scope'>,
): BankCostReport {
  // Without a year the spread adds nothing and the costs of all years are read.
  const rows = listBankCosts(ctx.db, { ...listFilter(ctx, input, PLAIN_STATUSES), ...(year && { year }) });
  // The engine works on converted rows, so the stored ones are kept by id to be put back into the
  // report's lines.
  const stored = new Map(rows.map((row) => [row.id, row]));
  const labeler = loadLabeler(ctx.db);
  const { lines, summaries } = bankCostReport(rows.map(toEngineBankCost), {}, labeler);
  // The totals per bank are summed from the engine's own lines, before these become DTOs. The
  // years come from the rows read above, newest first and each once: costs of 2025, 2026 and 2025
  // give 2026, 2025. With a year in the request, the list can't offer others.
  return {
    lines: lines.flatMap(({ row: { id, bankId }, ...line }) => {
      const row = stored.get(id);
      // A line without its stored row is dropped; the empty array also spares the type an
      // undefined row.
      return row ? [{ ...figuresToCappedDto(line), row, bankName: labeler.bank(bankId) }] : [];
    }),
    summaries: figuresToCappedDto(summaries),
    bankTotals: figuresToCappedDto(bankCostTotals(lines, labeler)),
    years: [...new Set(rows.map((row) => row.year))].sort((a, b) => b - a),
  };
}

function assertMerchantFree(
  ctx: HandlerContext,
  values: NewRecord<typeof merchants>,
  exceptId?: string,
): void {
  const { companyId, bankId, merchantNo, terminalNo } = values;
  // Archived agreements don't count, and exceptId keeps a record from clashing with itself. A
  // missing terminal number equals an empty one, so the same merchant number without a terminal
  // clashes, while terminals 1 and 2 under one number stand side by side.
  const taken = listMerchants(ctx.db, { companyIds: [companyId], bankId, statuses: ['aktif'] }).some(
    (other) =>
      other.id !== exceptId &&
      other.merchantNo === merchantNo &&
      (other.terminalNo ?? '') === (terminalNo ?? ''),
  );
  if (taken)
    throw fieldError('merchantNo', 'Bu banka için aynı üye işyeri ve terminal numarası zaten kayıtlı.');
}

const merchantWriter = recordWriter({
  table: merchants,
  subject: 'Üye işyeri kaydı',
  open: ['aktif'],
  check(ctx, values, stored): undefined {
    assertBank(ctx, values, stored);
    assertMerchantFree(ctx, values, stored?.id);
  },
  // While a record lay in the archive its numbers may have been entered anew, so coming back is
  // checked like a new entry. Leaving the active state needs no check.
  checkStatus(ctx, row, status) {
    if (status === 'aktif') assertMerchantFree(ctx, row, row.id);
  },
});
