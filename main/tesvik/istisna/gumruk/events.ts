/*
 * Saves and restores what happens to an item after import, and refuses quantities that the imports
 * do not cover. Saving and restoring share assertEvent, which loads the open file's records and
 * compares the event with the item's imports and its other events of the same group. Saving then
 * writes the event and an audit record, while restoring does no more here than check.
 */
import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type { istisnaGumrukOlayKaydet } from '#shared/contracts/tesvik/istisna/gumruk.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { D, decimalText, ZERO } from '#shared/money/decimal.ts';
import { dayAheadOfImports, sumOfQty } from '#shared/tesvik/istisna/gumruk/quantities.ts';
import { GUMRUK_TRACKED_KINDS } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import { istisnaGumrukEvents } from '../../../db/schema/index.ts';
import type { GumrukEventRow } from '../../../db/stores/tesvik/istisna/gumruk.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../../router/guards.ts';
import { editedRecord, upsert } from '../../../router/records.ts';
import { assertSameParent, importsOf, requireItem, requireOpenFile } from './guards.ts';

const EVENT = { table: istisnaGumrukEvents, noun: 'Olay' };

type NewEvent = Pick<
  GumrukEventRow,
  'companyId' | 'fileId' | 'itemId' | 'kind' | 'eventDate' | 'qty' | 'note' | 'evidenceRef'
>;

/** No more may become of an item than was imported of it. */
function assertEvent(ctx: HandlerContext, event: NewEvent, own?: string): void {
  const records = requireOpenFile(ctx, event);
  requireItem(ctx, event);
  const { itemId, kind, eventDate: date, note, evidenceRef } = event;
  const imports = importsOf(records)(itemId);
  const imported = sumOfQty(imports);
  // A missing quantity counts as zero and is therefore refused just below, except for 'kapanis',
  // which needs none.
  const qty = event.qty === null ? ZERO : D(event.qty);
  if (kind !== 'kapanis' && !qty.greaterThan(0))
    throw fieldError(
      'qty',
      kind === 'revizyon'
        ? 'Revizyondaki yeni onaylı miktarı yazın.'
        : 'Olayın miktarı sıfırdan büyük olmalıdır.',
    );
  // The new approved quantity may equal what was imported but not fall below it: with 100
  // imported, 100 passes and 99 is refused.
  if (kind === 'revizyon' && qty.lessThan(imported))
    throw fieldError(
      'qty',
      `Yeni onaylı miktar, şimdiye kadar beyan edilen miktarın (${decimalText(imported)}) altında olamaz.`,
    );
  // The limits below apply to a whole group of kinds together. A kind that belongs to no group
  // skips them.
  const tracked = GUMRUK_TRACKED_KINDS.find(({ kinds }) => kinds.includes(kind));
  if (tracked) {
    // The event being edited is left out, otherwise its old quantity would count beside the new
    // one.
    const others = records.events
      .filter((other) => other.itemId === itemId && other.id !== own && tracked.kinds.includes(other.kind))
      .map((other) => ({ date: other.eventDate, qty: other.qty === null ? null : D(other.qty) }));
    // Reaching the imported quantity is allowed: with 100 imported and 70 in other events, 30
    // passes and 31 does not.
    if (sumOfQty(others).plus(qty).greaterThan(imported))
      throw fieldError('qty', `${tracked.label} ithal edilen miktarı (${decimalText(imported)}) aşamaz.`);
    // The total can fit while the order in time does not: 50 imported in March and 50 in May do
    // not cover 80 used in April. The other events are checked again too, since a new early event
    // can push a later one over.
    const ahead = dayAheadOfImports([...others, { date, qty }], imports);
    if (ahead)
      throw fieldError(
        'eventDate',
        `${tracked.label}, ${formatDate(ahead.date)} tarihine kadar ithal edilen miktarı (${decimalText(ahead.imported)}) aşıyor. Olayın tarihini ya da beyanname tarihini düzeltin.`,
      );
  }
  // Either a note or an evidence reference is enough, and an empty text counts as missing.
  if (kind === 'amac_disi' && !note && !evidenceRef)
    throw fieldError(
      'note',
      'Amaç dışı kullanım / devir olayında açıklama ya da kanıt referansı yazılmalıdır.',
    );
}

export function saveEvent(input: InputOf<typeof istisnaGumrukOlayKaydet>, ctx: HandlerContext) {
  const { companyId, fileId, itemId, id, version, reason, ...values } = input;
  requireActiveCompany(ctx, companyId);
  assertEvent(ctx, input, id);
  const before = editedRecord(ctx, EVENT, { id: id ?? null, companyId });
  // An event cannot be moved to another item; the item is set when it is created.
  if (before) assertSameParent(before.itemId === itemId, EVENT.noun);
  const saved = upsert(
    ctx,
    istisnaGumrukEvents,
    { id, version },
    values,
    { companyId, fileId, itemId },
    { created: 'Gümrük olayı kaydedildi', updated: reason ?? 'Gümrük olayı güncellendi' },
  );
  auditRecord(ctx, {
    table: getTableName(istisnaGumrukEvents),
    id: saved.id,
    companyId,
    ...(before && { before: { kind: before.kind, qty: before.qty } }),
    after: { itemId, kind: saved.kind, qty: saved.qty, eventDate: saved.eventDate },
    reason,
  });
  return saved;
}

/**
 * Without an own id the returning event is weighed like a new one, so it is refused if the imports
 * no longer cover it.
 */
export const restoreEvent = (ctx: HandlerContext, event: GumrukEventRow): void => assertEvent(ctx, event);
