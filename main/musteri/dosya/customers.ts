/*
 * Handles the customer file: list, detail, creation, update, status and history. Calls that name a
 * customer pass through the guards of the access module first, and writes then follow the order
 * rules, save, audit. Answers with customer data are built by one summarizer, so list and detail
 * show the same figures.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  musteriAccess,
  musteriCustomerCreate,
  musteriCustomerGet,
  musteriCustomerList,
  musteriCustomerStatus,
  musteriCustomerUpdate,
  musteriHistoryList,
} from '#shared/contracts/musteri/customers.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { sirketBulunamadi, ZvError } from '#shared/errors/zv-error.ts';
import { type Department, MUSTERI_STATUS_LABELS } from '#shared/musteri/dosya/codes.ts';
import { creditFigures } from '#shared/musteri/dosya/credit.ts';
import { describeEvent } from '#shared/musteri/dosya/events.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { compareText } from '#shared/text/folding.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { customers } from '../../db/schema/index.ts';
import { listHistoryForRecords } from '../../db/stores/history.ts';
import { listCustomerDocuments } from '../../db/stores/musteri/customer-documents.ts';
import { listCustomerEntries } from '../../db/stores/musteri/customer-entries.ts';
import { listCustomerFinancials } from '../../db/stores/musteri/customer-financials.ts';
import { listLedgerLinks } from '../../db/stores/musteri/customer-ledger-links.ts';
import { listCustomerLimits } from '../../db/stores/musteri/customer-limits.ts';
import { listCustomerOpinions } from '../../db/stores/musteri/customer-opinions.ts';
import {
  type CustomerRow,
  countCustomerRecords,
  findCustomerByTaxNo,
  listCustomers,
} from '../../db/stores/musteri/customers.ts';
import { getCompany, listCompanies } from '../../db/stores/sirket/companies.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { auditStatus } from '../../nakit/records/record-writes.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { customerAccessOf } from '../../users/customer-access.ts';
import { assertCustomerAccess, requireCustomer, requireWritableCustomer } from '../access.ts';

export function registerCustomerHandlers(router: Router): void {
  router.handle(musteriAccess, (_, ctx) => customerAccessOf(ctx));
  router.handle(musteriCustomerList, list, { aside: true });
  router.handle(musteriCustomerGet, ({ id }, ctx) => toCustomerDetail(ctx, requireCustomer(ctx, id)));
  router.handle(musteriCustomerCreate, create);
  router.handle(musteriCustomerUpdate, update);
  router.handle(musteriCustomerStatus, setStatus);
  router.handle(musteriHistoryList, history);
}

/** Reads once what the summaries of these customers need. */
function summarizer({ db, nowDate }: HandlerContext, rows: readonly CustomerRow[]) {
  // The queries below take all the ids together, so a list of a hundred customers costs no more
  // queries than a single one.
  const ids = rows.map(({ id }) => id);
  // Archived companies are included, because their customers can still be listed and need a name.
  const companies = new Map(listCompanies(db, { includeArchived: true }).map(({ id, name }) => [id, name]));
  const opinions = Map.groupBy(listCustomerOpinions(db, ids), ({ customerId }) => customerId);
  const countsOf = countCustomerRecords(db, ids);
  return (row: CustomerRow) => {
    // Takes the first opinion of the department in the order the store returns them, or null when
    // there is none.
    const opinionOf = (wanted: Department) =>
      opinions.get(row.id)?.find(({ department }) => department === wanted) ?? null;
    // Later spreads win: a computed figure or count replaces a field of the same name in the row.
    return {
      ...row,
      ...figuresToDto(creditFigures(row, nowDate.getFullYear())),
      ...countsOf(row.id),
      companyName: companies.get(row.companyId) ?? EMPTY_VALUE,
      opinions: {
        pazarlama: opinionOf('pazarlama'),
        finans: opinionOf('finans'),
        yonetim: opinionOf('yonetim'),
      },
    };
  };
}

/**
 * `summarizer` runs once, before `map` starts, and the function it returns is applied per row. An
 * empty list skips the queries altogether.
 */
const toCustomerSummaries = (ctx: HandlerContext, rows: readonly CustomerRow[]) =>
  rows.length ? rows.map(summarizer(ctx, rows)) : [];

/**
 * The author's name is looked up here and not in the summary, so the list does without it. An
 * unknown or missing author gives null.
 */
const toCustomerDetail = (ctx: HandlerContext, row: CustomerRow) => ({
  ...summarizer(ctx, [row])(row),
  createdByName: userNames(ctx.db).get(row.createdBy ?? '') ?? null,
});

export const byTitle = (a: { title: string }, b: { title: string }): number => compareText(a.title, b.title);

function list(filter: InputOf<typeof musteriCustomerList>, ctx: HandlerContext) {
  assertCustomerAccess(ctx);
  // Placed after the filter below, so the caller's reach replaces any `companyIds` the filter
  // might bring. Sorting is done here with `compareText`, not left to the database.
  const companyIds = companyIdsInReach(ctx) ?? null;
  return toCustomerSummaries(ctx, listCustomers(ctx.db, { ...filter, companyIds }).sort(byTitle));
}

/**
 * Shared by creation and update. Creation passes no `id`, so any file with the same tax number in
 * the company is a conflict; an update passes its own and does not collide with itself.
 */
function assertCustomerRules(
  ctx: HandlerContext,
  companyId: string,
  { id, establishedYear, taxNo }: Pick<CustomerRow, 'establishedYear' | 'taxNo'> & { id?: string },
): void {
  // The current year is allowed: in 2026 the year 2026 passes and 2027 is refused. A null year is
  // not checked.
  if (establishedYear !== null && establishedYear > ctx.nowDate.getFullYear())
    throw fieldError('establishedYear', 'Kuruluş yılı bu yıldan sonra olamaz.');
  // Without a tax number there is nothing to compare, so several files may lack one. Closed files
  // count too, and the message says so, since the user may not see them in a list.
  const other = taxNo ? findCustomerByTaxNo(ctx.db, companyId, taxNo) : undefined;
  if (other && other.id !== id)
    throw fieldError(
      'taxNo',
      `Bu vergi numarasıyla "${other.title}" müşteri dosyası zaten açık${other.status === 'kapali' ? ' (kapalı)' : ''}.`,
    );
}

/** The trail has more readers than the file: it gets none of the credit bureau's figures. */
const auditView = ({ title, taxNo, segment, status }: CustomerRow) => ({ title, taxNo, segment, status });

/**
 * On creation `before` is undefined and stays so in the entry. Both sides go through `auditView`,
 * so a field added to the customer reaches the trail just when it is added there.
 */
const audit = (ctx: HandlerContext, after: CustomerRow, before?: CustomerRow) =>
  auditRecord(ctx, {
    table: 'customers',
    id: after.id,
    companyId: after.companyId,
    before: before && auditView(before),
    after: auditView(after),
  });

function create(input: InputOf<typeof musteriCustomerCreate>, ctx: HandlerContext) {
  assertCustomerAccess(ctx);
  // There is no customer row yet to lead to the company, so its existence and status are checked
  // here directly.
  const company = getCompany(ctx.db, input.companyId);
  if (!company) throw sirketBulunamadi();
  if (company.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki şirkete müşteri dosyası eklenemez.');
  assertCustomerRules(ctx, company.id, input);
  const created = saveWithHistory(customers, input, ctx.repo);
  audit(ctx, created);
  return toCustomerDetail(ctx, created);
}

function update(input: InputOf<typeof musteriCustomerUpdate>, ctx: HandlerContext) {
  // Read before saving, as it supplies the old side of the audit entry and the company for the tax
  // number check.
  const before = requireWritableCustomer(ctx, input.id);
  assertCustomerRules(ctx, before.companyId, input);
  const after = saveWithHistory(customers, input, ctx.repo);
  audit(ctx, after, before);
  return toCustomerDetail(ctx, after);
}

function setStatus(input: InputOf<typeof musteriCustomerStatus>, ctx: HandlerContext) {
  const before = requireWritableCustomer(ctx, input.id);
  // Refused before `changeStatus`, so a repeated click leaves neither a new version nor an audit
  // entry.
  if (before.status === input.status)
    throw new ZvError(
      'DOGRULAMA',
      `Müşteri dosyası zaten "${MUSTERI_STATUS_LABELS[input.status]}" durumunda.`,
    );
  const after = changeStatus(ctx, customers, before, input, ['aktif']);
  auditStatus(ctx, 'customers', before, after, input.reason);
  return toCustomerDetail(ctx, after);
}

function history({ customerId, limit }: InputOf<typeof musteriHistoryList>, ctx: HandlerContext) {
  const { db } = ctx;
  const all = { includeArchived: true };
  // The elements are evaluated in order, so `requireCustomer` throws before any related record is
  // read. Archived records are included because their changes remain part of the file's history.
  const records = [
    requireCustomer(ctx, customerId),
    ...listCustomerEntries(db, customerId, all),
    ...listCustomerOpinions(db, [customerId]),
    ...listCustomerLimits(db, customerId, all),
    ...listCustomerFinancials(db, customerId, all),
    ...listCustomerDocuments(db, { customerId, ...all }).map(({ document }) => document),
    ...listLedgerLinks(db, { customerId, ...all }),
  ];
  const users = userNames(db);
  // One call gets the ids of all kinds, so `limit` is given once for the whole file. Fields after
  // the spread override those of `describeEvent`, and a change whose user is unknown gets null.
  return listHistoryForRecords(
    db,
    records.map(({ id }) => id),
    limit,
  ).map((row) => ({
    ...describeEvent(row),
    id: String(row.id),
    at: row.changedAt,
    user: users.get(row.changedBy ?? '') ?? null,
    reason: row.reason,
  }));
}
