import { toEngineInstallment, toEngineProduct } from '#shared/banka/kredi/records.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { duePayments } from '#shared/nakit/daily/due-payments.ts';
import {
  buildReconcileCandidates,
  type ReconcileCandidate,
} from '#shared/nakit/ekstre/matching/candidates.ts';
import type { LineMatch } from '#shared/nakit/ekstre/matching/match.ts';
import { toEnginePayment } from '#shared/nakit/records/engine-records.ts';
import { listInstallments } from '../../db/stores/banka/installments.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { listMatchedTargets } from '../../db/stores/nakit/bank-statement-lines.ts';
import { listCashflowItems } from '../../db/stores/nakit/cashflow-items.ts';
import { listCheques } from '../../db/stores/nakit/cheques.ts';
import { listPayments } from '../../db/stores/nakit/payments.ts';
import type { HandlerContext } from '../../router/context.ts';
import { makeNameLookups } from '../records/name-lookups.ts';

/** The company's open records in a currency, as of today, with what their views need. */
export function loadCandidates(
  { db, nowDate }: Pick<HandlerContext, 'db' | 'nowDate'>,
  { companyId, currency }: { companyId: string; currency: string },
) {
  const [today, names] = [localDateIso(nowDate), makeNameLookups(db)];
  const scope = { companyIds: [companyId], currency };
  const products = listProducts(db, { ...scope, statuses: ['aktif'] });
  const productIds = products.map(({ id }) => id);
  const installments = listInstallments(db, { productIds });
  const all = buildReconcileCandidates({
    duePayments: duePayments({
      products: products.map(toEngineProduct),
      installments: installments.map(toEngineInstallment),
      payments: listPayments(db, { productIds, statuses: ['gecerli'] }).map(toEnginePayment),
      asOf: today,
    }),
    cheques: listCheques(db, { ...scope, statuses: ['portfoy'] }),
    items: listCashflowItems(db, { ...scope, statuses: ['bekliyor'] }),
    products: new Map(
      products.map(({ id, counterparty }) => [id, { counterparty, label: names.productLabel(id) }]),
    ),
    versions: new Map([...products, ...installments].map(({ id, version }) => [id, version])),
  });
  return {
    db,
    today,
    names,
    byKey: new Map(all.map((candidate) => [candidate.key, candidate])),
    /** Those that no line of an active statement holds, but for the one named. */
    unheld(exceptLineId?: string): ReconcileCandidate[] {
      const held = listMatchedTargets(db, exceptLineId);
      return all.filter(({ key }) => !held.has(key));
    },
  };
}
export type Candidates = ReturnType<typeof loadCandidates>;

/** What a line stores of the matcher's answer. */
export const matchFields = ({ status, note }: LineMatch, record: ReconcileCandidate | null | undefined) => ({
  matchStatus: status,
  matchedTable: record?.table ?? null,
  matchedId: record?.id ?? null,
  matchNote: note,
});
