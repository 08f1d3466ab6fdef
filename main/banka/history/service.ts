/*
 * Answers a request for a record's history with its versions and what changed in each. A resolver
 * per table first finds whose record it is, which decides both whether it exists and which
 * company's access is checked. Only then are the stored versions read and compared pairwise.
 */
import { historyChanges } from '#shared/banka/kayit/history.ts';
import { type BankHistoryTable, bankHistoryList } from '#shared/contracts/banka/history.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import { findById } from '../../db/history/save.ts';
import * as schema from '../../db/schema/index.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import { userNames } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { CompanyTable } from '../records/writer.ts';
import { loadLabeler } from '../risk/risk-data.ts';

export function registerHistoryService(router: Router): void {
  router.handle(bankHistoryList, listHistory);
}

/** Whose a record is; an instalment's amounts are in its product's currency. */
type Owner = { companyId?: string; currency?: string | null };
type Resolver = (ctx: HandlerContext, id: string) => Owner | undefined;

/**
 * For tables whose rows hold their company themselves, the record found is its own owner.
 */
const own =
  (table: CompanyTable): Resolver =>
  (ctx, id) =>
    findById(ctx, table, id);

const RESOLVERS: Readonly<Record<BankHistoryTable, Resolver>> = {
  // A bank has no owning company, so an existing one yields an empty owner: it counts as found,
  // and the company check is skipped.
  banks: (ctx, id) => findById(ctx, schema.banks, id) && {},
  bank_accounts: own(schema.bankAccounts),
  bank_limits: own(schema.bankLimits),
  products: own(schema.products),
  // An instalment is resolved through its product, which supplies the company to check and the
  // currency of the amounts.
  installments: (ctx, id) =>
    findById(ctx, schema.products, findById(ctx, schema.installments, id)?.productId ?? ''),
  collaterals: own(schema.collaterals),
  insurances: own(schema.insurances),
  merchants: own(schema.merchants),
  bank_processes: own(schema.bankProcesses),
  bank_process_notes: (ctx, id) =>
    findById(ctx, schema.bankProcesses, findById(ctx, schema.bankProcessNotes, id)?.processId ?? ''),
  offers: own(schema.offers),
  bank_costs: own(schema.bankCosts),
  renewals: own(schema.renewals),
  guarantee_returns: own(schema.guaranteeReturns),
  covenants: own(schema.covenants),
};

function listHistory({ table, recordId }: InputOf<typeof bankHistoryList>, ctx: HandlerContext) {
  const owner = RESOLVERS[table](ctx, recordId);
  if (!owner) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Geçmişi istenen kayıt'));
  // This must stay ahead of the reads below, since it is what keeps another company's history from
  // being returned.
  if (owner.companyId) ctx.assertCompanyAccess(owner.companyId);

  const names = { users: userNames(ctx.db), bank: loadLabeler(ctx.db).bank };
  const rows = listRecordHistory(ctx.db, table, recordId);
  // The currency is spread first, so a currency in the stored version itself would win over the
  // product's present one.
  const versions = rows.map((row) => ({
    ...(table === 'installments' && { currency: owner.currency }),
    ...storedJson<Record<string, unknown>>(row.payloadJson),
  }));
  return rows.map(({ version, action, changedAt, changedBy, reason }, index) => {
    // Each version is compared with the next row, so the rows must come newest first. With
    // versions 3, 2 and 1, index 0 compares 3 with 2, and the last has nothing before it and
    // reports no changes.
    const [after = {}, before] = versions.slice(index, index + 2);
    const changes = before ? historyChanges(before, after, names) : [];
    return {
      version,
      action,
      at: changedAt,
      byName: names.users.get(changedBy ?? '') ?? null,
      reason,
      changes,
    };
  });
}
