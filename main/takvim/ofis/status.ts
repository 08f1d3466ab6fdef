// Records are archived from the leaves up, and come back from the client down.
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { InputOf } from '#shared/contracts/define.ts';
import type { ofisDurumDegistir } from '#shared/contracts/takvim/ofis-records.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { OfisTarget } from '#shared/takvim/ofis/vocabulary.ts';
import { findById } from '../../db/history/save.ts';
import {
  ofisClients,
  ofisContracts,
  ofisDocRequests,
  ofisFeePayments,
  ofisFees,
  ofisFilings,
  ofisObligations,
  ofisWorkItems,
} from '../../db/schema/index.ts';
import { hasActiveChild, parentIdOf } from '../../db/stores/takvim/office.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, setArchiveStatus } from '../../router/records.ts';
import { assertCompanyNotClosed } from '../../sirket/companies/closed-company.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { endsOfWork } from './data.ts';
import { hasOtherFiling } from './work-items.ts';

/**
 * One node of the office record tree. `parent.column` sits in this record's own table and holds
 * the parent's id; only the client, the root, has no `parent`.
 */
interface StatusTarget {
  table: CompanyRecordTable & { status: SQLiteColumn };
  /** How it is named as a parent, and as the children of another. */
  one: string;
  many: string;
  parent?: { target: OfisTarget; column: SQLiteColumn };
}

const ofClient = (column: SQLiteColumn) => ({ target: 'mukellef', column }) as const;

/**
 * The tree itself: obligations, work, document requests and contracts hang from the client,
 * filings from work, fees from contracts, and payments from fees. Both checks below read their
 * rules from here, so a new kind needs only a correct `parent` to be covered. Entry order matters
 * too, as it decides which kind of child an error names first.
 */
const STATUS_TARGETS: Readonly<Record<OfisTarget, StatusTarget>> = {
  mukellef: { table: ofisClients, one: 'mükellef', many: 'mükellefler' },
  yukumluluk: {
    table: ofisObligations,
    one: 'yükümlülük',
    many: 'yükümlülük kayıtları',
    parent: ofClient(ofisObligations.clientId),
  },
  is: {
    table: ofisWorkItems,
    one: 'dönem işi',
    many: 'dönem işleri',
    parent: ofClient(ofisWorkItems.clientId),
  },
  beyan: {
    table: ofisFilings,
    one: 'beyan kaydı',
    many: 'beyan kayıtları',
    parent: { target: 'is', column: ofisFilings.workItemId },
  },
  belge: {
    table: ofisDocRequests,
    one: 'belge isteme satırı',
    many: 'belge isteme satırları',
    parent: ofClient(ofisDocRequests.clientId),
  },
  sozlesme: {
    table: ofisContracts,
    one: 'sözleşme',
    many: 'hizmet sözleşmeleri',
    parent: ofClient(ofisContracts.clientId),
  },
  ucret: {
    table: ofisFees,
    one: 'ücret tahakkuku',
    many: 'ücret tahakkukları',
    parent: { target: 'sozlesme', column: ofisFees.contractId },
  },
  tahsilat: {
    table: ofisFeePayments,
    one: 'tahsilat',
    many: 'tahsilat kayıtları',
    parent: { target: 'ucret', column: ofisFeePayments.feeId },
  },
};

type Change = InputOf<typeof ofisDurumDegistir>;

/**
 * Children are found by searching the table for entries that name this target as parent. For
 * 'sozlesme' only `ucret` matches, so fees are searched by `contractId`; for 'tahsilat' nothing
 * matches, and a payment is never held back.
 */
function assertArchivable(ctx: HandlerContext, { target, id }: Change): void {
  const child = Object.values(STATUS_TARGETS).find(
    ({ table, parent }) =>
      parent?.target === target && hasActiveChild(ctx.db, table.status, parent.column, id),
  );
  // Only the first kind found is named, so a client with both active work and active contracts is
  // told of the work first.
  if (child)
    throw new ZvError('DOGRULAMA', `Bu kayda bağlı etkin ${child.many} var; önce onları arşive alın.`);
}

/** A former client still owes and pays the office. */
const isOwnMoney = ({ target }: Change): boolean => target === 'ucret' || target === 'tahsilat';

function assertRestorable(ctx: HandlerContext, change: Change): void {
  const { target, id, companyId } = change;
  // Fees and payments skip this test, but still go through the parent check below.
  if (!isOwnMoney(change)) requireActiveCompany(ctx, companyId);
  const { table, parent } = STATUS_TARGETS[target];
  if (!parent) return;
  const parentId = parentIdOf(ctx.db, table.id, parent.column, id);
  const above = STATUS_TARGETS[parent.target];
  // Only the direct parent is looked at: a payment asks about its fee, not about the contract
  // above it. Restoring that fee puts the same question to its contract, which is why records come
  // back from the top down.
  if (findById(ctx, above.table, parentId)?.status === 'arsiv')
    throw new ZvError('DOGRULAMA', `Bağlı ${above.one} arşivde; önce onu yeniden etkinleştirin.`);
  // For a filing, `parentId` is the work item. The filing's own id goes along because the question
  // is about filings other than this one.
  if (target === 'beyan' && hasOtherFiling(ctx, parentId, id))
    throw new ZvError('DOGRULAMA', 'Bu iş için başka bir etkin beyan kaydı var. Önce onu arşive alın.');
}

/** Work that fell due after its company was closed is put away with its filing, though nothing else there changes. */
function isWorkOfClosed(ctx: HandlerContext, { target, id, companyId, status }: Change): boolean {
  // The exception covers archiving alone; bringing such work back still meets the closed company
  // check.
  if (status !== 'arsiv' || (target !== 'is' && target !== 'beyan')) return false;
  // A filing is judged by the work it belongs to, since the due date is there.
  const workId = target === 'is' ? id : findById(ctx, ofisFilings, id)?.workItemId;
  const work = findById(ctx, ofisWorkItems, workId ?? '');
  if (!work) return false;
  const endOf = endsOfWork(ctx.db, [requireCompany(ctx.db, companyId)]);
  // A result other than null means the work is past an end, and the closed company check is then
  // skipped. `isOwed: false` is set over the stored work for this question only; nothing is
  // written.
  return endOf({ ...work, isOwed: false }) !== null;
}

/**
 * Ownership is settled first, so the later checks work on a record of the given company. The
 * closed company check follows, and the tree check is handed to `setArchiveStatus` as a callback
 * instead of being run here.
 */
export function setOfisStatus(change: Change, ctx: HandlerContext) {
  const { table } = STATUS_TARGETS[change.target];
  const record = requireOwned(ctx, table, change, 'Kayıt');
  if (!isOwnMoney(change) && !isWorkOfClosed(ctx, change)) assertCompanyNotClosed(ctx.db, change.companyId);
  // Any status other than 'arsiv' counts as a restore.
  const check = change.status === 'arsiv' ? assertArchivable : assertRestorable;
  setArchiveStatus(ctx, table, record, change, () => check(ctx, change));
  return { ok: true } as const;
}
