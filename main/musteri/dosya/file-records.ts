/*
 * Lists, saves and archives the records within a customer's file: notes, department opinions,
 * limits and financial summaries. A save first requires a writable customer, then finds the record
 * it changes, refuses a clash with another record, writes with history and audits chosen fields.
 * Notes, limits and summaries are found by id through editedRecord; opinions are found by
 * department. Limits and summaries leave through toLimit and toFinancial, which add calculated
 * figures and also serve the report.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  musteriEntryList,
  musteriEntrySave,
  musteriEntryStatus,
  musteriFinancialList,
  musteriFinancialSave,
  musteriFinancialStatus,
  musteriLimitList,
  musteriLimitSave,
  musteriLimitStatus,
  musteriOpinionList,
  musteriOpinionSave,
  opinionSchema,
} from '#shared/contracts/musteri/file-records.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { deriveFinancial, parseFinancialItems } from '#shared/musteri/dosya/financials.ts';
import { evaluateLimit } from '#shared/musteri/dosya/limits.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { findById, saveWithHistory, type VersionedTable } from '../../db/history/save.ts';
import {
  customerEntries,
  customerFinancials,
  customerLimits,
  customerOpinions,
} from '../../db/schema/index.ts';
import type { AuditedTable } from '../../db/schema/table-name.ts';
import { listCustomerEntries } from '../../db/stores/musteri/customer-entries.ts';
import {
  type CustomerFinancialsRow,
  findCustomerFinancial,
  listCustomerFinancials,
} from '../../db/stores/musteri/customer-financials.ts';
import {
  type CustomerLimitRow,
  findCustomerLimit,
  listCustomerLimits,
} from '../../db/stores/musteri/customer-limits.ts';
import { listCustomerOpinions } from '../../db/stores/musteri/customer-opinions.ts';
import type { CustomerRow } from '../../db/stores/musteri/customers.ts';
import type { HandlerContext } from '../../router/context.ts';
import { assertCanEdit, auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { requireCustomer, requireRecord, requireWritableCustomer } from '../access.ts';
import { setArchived } from '../archiving.ts';

export function registerFileRecordHandlers(router: Router): void {
  // requireCustomer runs while the arguments are evaluated, so its checks come before the query;
  // the other lists rely on the same order.
  router.handle(musteriEntryList, (input, ctx) =>
    listCustomerEntries(ctx.db, requireCustomer(ctx, input.customerId).id, input),
  );
  router.handle(musteriEntrySave, saveEntry);
  router.handle(musteriEntryStatus, (change, ctx) => {
    const entry = requireRecord(ctx, customerEntries, change.id, 'Not');
    // ownerOf is evaluated before setArchived is entered, so a customer that may not be changed
    // stops the call before the record is touched.
    return setArchived(ctx, customerEntries, entry, change, ownerOf(ctx, entry, 'Not'));
  });
  router.handle(musteriOpinionList, ({ customerId }, ctx) =>
    listCustomerOpinions(ctx.db, [requireCustomer(ctx, customerId).id]),
  );
  router.handle(musteriOpinionSave, saveOpinion);
  router.handle(musteriLimitList, (input, ctx) =>
    listCustomerLimits(ctx.db, requireCustomer(ctx, input.customerId).id, input).map(toLimit),
  );
  router.handle(musteriLimitSave, saveLimit);
  router.handle(musteriLimitStatus, (change, ctx) => {
    const limit = requireRecord(ctx, customerLimits, change.id, 'Limit kaydı');
    return toLimit(setArchived(ctx, customerLimits, limit, change, ownerOf(ctx, limit, 'Limit kaydı')));
  });
  router.handle(musteriFinancialList, (input, ctx) =>
    listCustomerFinancials(ctx.db, requireCustomer(ctx, input.customerId).id, input).map(toFinancial),
  );
  router.handle(musteriFinancialSave, saveFinancial);
  // A period's label is unique among summaries of every status, so a restored one meets no other.
  router.handle(musteriFinancialStatus, (change, ctx) => {
    const summary = requireRecord(ctx, customerFinancials, change.id, 'Mali özet');
    return toFinancial(setArchived(ctx, customerFinancials, summary, change, ownerOf(ctx, summary, 'Kayıt')));
  });
}

/**
 * More than a lookup: it throws unless the customer is writable, and the status handlers depend on
 * it for that check.
 */
const ownerOf = (ctx: HandlerContext, { customerId }: { customerId: string }, subject: string) => ({
  companyId: requireWritableCustomer(ctx, customerId).companyId,
  subject,
});

/**
 * Figures are worked out from the row on every read, so a changed limit or risk can't leave a
 * stale state behind.
 */
export const toLimit = (row: CustomerLimitRow) => ({ ...row, ...figuresToDto(evaluateLimit(row)) });

/**
 * The amounts are stored as one JSON text. They are parsed once, and the same parsed items are
 * both returned and used for the derived figures.
 */
export function toFinancial(row: CustomerFinancialsRow) {
  const items = parseFinancialItems(row.itemsJson);
  return { ...row, items, derived: figuresToDto(deriveFinancial(row, items)) };
}

/**
 * The two columns that editedRecord reads; a table without them is refused at compile time.
 */
type FileTable = VersionedTable & { $inferSelect: { customerId: string; status: string } };

/** The record that a save changes; none when it makes one. */
function editedRecord<T extends FileTable>(
  ctx: HandlerContext,
  table: T,
  { id, version, customerId }: { id?: string; version?: number; customerId: string },
  subject: string,
) {
  // Id and version count together: if either is missing the save makes a new record, and the
  // callers' checks for duplicates take over.
  if (!id || !version) return undefined;
  // Needed for a change alone. A new record has already returned above and gets by with the
  // callers' check of the customer.
  assertCanEdit(ctx);
  const before = findById(ctx, table, id);
  // A record of another customer is answered like a missing one. Without this comparison, a save
  // could move it into the file named in the input.
  if (!before || before.customerId !== customerId)
    throw new ZvError('BULUNAMADI', bulunamadiIletisi(subject));
  // An archived record has to be restored first, so an edit can't change it while it stays
  // archived.
  if (before.status === 'arsiv')
    throw new ZvError(
      'DOGRULAMA',
      `Arşivdeki ${subject.toLocaleLowerCase('tr')} düzenlenemez; önce arşivden çıkarın.`,
    );
  // before serves the comparison in the audit; seen holds the id and the version that the user
  // worked from, which callers spread into the values for saveWithHistory.
  return { before, seen: { id, version } };
}

/** Audits the named fields of a record of the customer's file. */
function auditFields<Row extends { id: string }>(
  ctx: HandlerContext,
  table: AuditedTable,
  { companyId }: CustomerRow,
  fields: readonly (keyof Row)[],
  after: Row,
  before?: Row,
): void {
  // Narrows both rows to the same fields, so the audit entry compares like with like. A new record
  // has no before.
  const view = (row: Row) => Object.fromEntries(fields.map((field) => [field, row[field]]));
  auditRecord(ctx, { table, id: after.id, companyId, before: before && view(before), after: view(after) });
}

function saveEntry(input: InputOf<typeof musteriEntrySave>, ctx: HandlerContext) {
  const { customerId, kind, at, title, text, source } = input;
  const customer = requireWritableCustomer(ctx, customerId);
  const edited = editedRecord(ctx, customerEntries, input, 'Not');
  // A note keeps its first author when someone else edits it, unlike an opinion, which takes the
  // name of whoever saved last.
  const by = edited?.before.by ?? ctx.requireUser().displayName;
  const after = saveWithHistory(
    customerEntries,
    { ...edited?.seen, customerId, kind, at, title, text, source, by },
    ctx.repo,
  );
  auditFields(ctx, 'customer_entries', customer, ['kind', 'title', 'at'], after, edited?.before);
  return after;
}

/**
 * A customer has one opinion per department, so the department finds the row and the input needs
 * no id. Row and version must both be there, for an update, or both be absent, for a first
 * opinion; either one alone is refused.
 */
function saveOpinion({ version, ...fields }: InputOf<typeof musteriOpinionSave>, ctx: HandlerContext) {
  const customer = requireWritableCustomer(ctx, fields.customerId);
  const before = listCustomerOpinions(ctx.db, [customer.id]).find(
    ({ department }) => department === fields.department,
  );
  if (!before && version)
    throw new ZvError('BULUNAMADI', 'Güncellenmek istenen görüş bulunamadı. Sayfayı yenileyin.');
  // Someone has already written this department's opinion. The error carries the current row and
  // its version, so the caller can show what it would have overwritten.
  if (before && !version)
    throw new ZvError('SURUM_CAKISMASI', null, {
      table: 'customer_opinions',
      id: before.id,
      currentVersion: before.version,
      current: opinionSchema.parse(before),
    });
  // After the two checks above, row and version are either both present or both absent; testing
  // both also tells the compiler so.
  const seen = before && version ? { id: before.id, version } : undefined;
  const after = saveWithHistory(
    customerOpinions,
    { ...seen, ...fields, by: ctx.requireUser().displayName },
    ctx.repo,
  );
  auditFields(ctx, 'customer_opinions', customer, ['department', 'decision', 'score'], after, before);
  return after;
}

function saveLimit(input: InputOf<typeof musteriLimitSave>, ctx: HandlerContext) {
  const { customerId, limitKind, label, currency, limitMinor, riskMinor, asOf } = input;
  const customer = requireWritableCustomer(ctx, customerId);
  const edited = editedRecord(ctx, customerLimits, input, 'Limit kaydı');
  // Customer, kind, label and currency together identify a limit. The lookup finds archived ones
  // too, which is why the message below has two forms.
  const other = findCustomerLimit(ctx.db, customerId, limitKind, label, currency);
  // On an edit the record may find itself, which is allowed. On a new limit the right side is
  // undefined, so any match is refused.
  if (other && other.id !== edited?.before.id)
    throw fieldError(
      'label',
      other.status === 'arsiv'
        ? 'Bu tür, ad ve para birimiyle arşivde bir limit var; arşivden çıkarıp düzenleyin.'
        : 'Bu tür, ad ve para birimiyle bir limit zaten var; onu düzenleyin ya da başka bir ad verin.',
    );
  const after = saveWithHistory(
    customerLimits,
    { ...edited?.seen, customerId, limitKind, label, currency, limitMinor, riskMinor, asOf },
    ctx.repo,
  );
  auditFields(
    ctx,
    'customer_limits',
    customer,
    ['limitKind', 'label', 'currency', 'limitMinor', 'riskMinor'],
    after,
    edited?.before,
  );
  return toLimit(after);
}

function saveFinancial(input: InputOf<typeof musteriFinancialSave>, ctx: HandlerContext) {
  const { customerId, periodLabel, items } = input;
  const customer = requireWritableCustomer(ctx, customerId);
  const edited = editedRecord(ctx, customerFinancials, input, 'Mali özet');
  const other = findCustomerFinancial(ctx.db, customerId, periodLabel);
  // A new summary meets an existing period: the message depends on whether that one must be
  // restored or can be edited at once.
  if (other && !edited)
    throw fieldError(
      'periodLabel',
      other.status === 'arsiv'
        ? 'Bu dönem için arşivde bir mali özet var; arşivden çıkarıp düzenleyin.'
        : 'Bu dönem için mali özet zaten var; mevcut kaydı düzenleyin.',
    );
  // Reached with a match on an edit alone, as new summaries were refused above. It stops a rename
  // from taking a period that another summary holds, for instance 2024 changed to 2025 where 2025
  // exists.
  if (other && other.id !== edited?.before.id)
    throw fieldError('periodLabel', 'Bu dönem adıyla başka bir mali özet var.');
  // Canonical JSON writes equal items as equal text, so a different key order in the input doesn't
  // look like a change in the audited itemsJson.
  const after = saveWithHistory(
    customerFinancials,
    { ...edited?.seen, customerId, periodLabel, itemsJson: canonicalJson(items) },
    ctx.repo,
  );
  auditFields(ctx, 'customer_financials', customer, ['periodLabel', 'itemsJson'], after, edited?.before);
  return toFinancial(after);
}
