// The saves of a KOSGEB file, its credits and its support lines.

import type { InputOf } from '#shared/contracts/define.ts';
import type {
  KosDosya,
  kosDestekSatiriKaydet,
  kosDosyaKaydet,
  kosKrediKaydet,
} from '#shared/contracts/tesvik/kosgeb/records.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { storedUnlessChanged } from '#shared/nakit/records/booked.ts';
import { bookedLine, isOpenLine, movementOf, plannedMoney } from '#shared/tesvik/kosgeb/cash.ts';
import { extraFactsOf } from '#shared/tesvik/kosgeb/facts.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { cashflowItems, kosCredits, kosFiles, kosSupportLines } from '../../db/schema/index.ts';
import { bookedItems, type CashflowItemRow } from '../../db/stores/nakit/cashflow-items.ts';
import { isMonthClosed } from '../../db/stores/sirket/periods.ts';
import {
  type KosCreditRow,
  type KosFileRow,
  type KosFileWithCredits,
  type KosSupportLineRow,
  listKosSupportLines,
  readWithCredits,
} from '../../db/stores/tesvik/kosgeb/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, type RecordKind, saveRecord } from '../../router/records.ts';
import { checkCatalogRefs } from '../destek/refs.ts';
import { followPayment, type Standing } from '../dosya/cash-items.ts';
import { checkPaidOn, openSupportFile } from '../dosya/open-file.ts';

export const openFile = (ctx: HandlerContext, companyId: string, fileId: string): KosFileRow =>
  openSupportFile(ctx, kosFiles, { id: fileId, companyId }, 'KOSGEB dosyası');

/**
 * Stored values are brought into the shape of the contract: a null naceVerified reads as not
 * verified, and extraFacts, kept as text by saveFile, is read back through extraFactsOf.
 */
export const kosDosyaDto = (file: KosFileRow): KosDosya => ({
  ...file,
  naceVerified: file.naceVerified === true,
  extraFacts: extraFactsOf(file.extraFacts),
});

const FILE: RecordKind<typeof kosFiles> = {
  table: kosFiles,
  noun: 'KOSGEB dosyası',
  audited: ['stage', 'decisionRef'],
};
const CREDIT: RecordKind<typeof kosCredits> = {
  table: kosCredits,
  noun: 'Kredi kaydı',
  audited: ['bankName', 'bankStatus'],
};
const LINE: RecordKind<typeof kosSupportLines> = {
  table: kosSupportLines,
  noun: 'Destek satırı',
  audited: ['supportKind', 'state', 'officialAmountMinor'],
};

const editedOf = ({ id, version }: { id?: string | undefined; version?: number | undefined }) => ({
  id: id ?? null,
  version: version ?? null,
});

/** What the cash plan should hold for the line as it stands. */
function standingOf(file: KosFileWithCredits, line: KosSupportLineRow, item: CashflowItemRow): Standing {
  // The order of the checks matters. An archived file or line comes first and cancels the item
  // whatever the line's state is; a cancelled line is told apart as something that never happened.
  if (file.status !== 'aktif' || line.status !== 'aktif') return 'iptal';
  if (line.state === 'iptal') return 'hic-olmadi';
  // A settled line passes its payment day only to an item that moves money the same way. For an
  // item of the other direction, such as a receipt on a line since paid back, the answer is
  // 'iptal'.
  if (!isOpenLine(line))
    return item.kind === movementOf(line) ? { paidOn: line.paidOn, amountMinor: item.amountMinor } : 'iptal';
  const entry = plannedMoney(file, line);
  // plannedMoney answers with text instead of an entry when nothing is to be planned for the line;
  // its item then counts as cancelled.
  if (typeof entry === 'string') return 'iptal';
  const { paymentId: _, ...money } = entry;
  return money;
}

interface Filed {
  file: KosFileWithCredits;
  line: KosSupportLineRow;
}

/** What the line's item has moved: of a line that was paid in parts the last one, and a support goes back as it was paid. */
function movedMinor(before: KosSupportLineRow, line: KosSupportLineRow, item: CashflowItemRow): number {
  if (line.paidMinor === null || (movementOf(line) === 'odeme' && !line.returnsLineId))
    return item.amountMinor;
  const known = item.status === 'gerceklesti' ? item.amountMinor : 0;
  // The item is credited with what this save adds to the line. If 300 was paid before and 800 now,
  // an item not yet booked has moved 0 + 800 - 300 = 500. If it is booked at 500 and the total is
  // corrected from 800 to 790, it becomes 500 + 790 - 800 = 490.
  const moved = known + line.paidMinor - (before.paidMinor ?? 0);
  // An unchanged or lowered paidMinor can bring the sum to zero or below, which is no movement, so
  // the item keeps its amount.
  return moved > 0 ? moved : item.amountMinor;
}

/** Keeps the line's item of the cash plan in step with the line and its file. */
export function followLine(ctx: HandlerContext, before: Filed | null, after: Filed): void {
  const { cashflowItemId } = after.line;
  const item = cashflowItemId ? findById(ctx, cashflowItems, cashflowItemId) : undefined;
  if (!item) return;
  const standing = standingOf(after.file, after.line, item);
  // Both standings are worked out against the same item, so only a change in the line or the file
  // makes them differ. A new line has no earlier standing and passes null.
  followPayment(
    ctx,
    item.id,
    before && standingOf(before.file, before.line, item),
    before && typeof standing === 'object' && 'paidOn' in standing
      ? { ...standing, amountMinor: movedMinor(before.line, after.line, item) }
      : standing,
    'KOSGEB',
  );
}

/** Keeps the items of all its lines in step. What a closed month expected must not keep the file from changing. */
function followLines(ctx: HandlerContext, before: KosFileWithCredits, file: KosFileWithCredits): void {
  for (const line of listKosSupportLines(ctx.db, { companyIds: [file.companyId], fileIds: [file.id] }))
    if (line.dueOn && !isMonthClosed(ctx.db, file.companyId, line.dueOn))
      followLine(ctx, { file: before, line }, { file, line });
}

export function followFile(ctx: HandlerContext, before: KosFileRow, after: KosFileRow): void {
  const file = readWithCredits(ctx.db, after);
  // Saving a file doesn't touch its credits, so the earlier file is given the refused credits just
  // read. The two sides then differ only in the file's own fields.
  followLines(ctx, { ...before, refusedCredits: file.refusedCredits }, file);
}

export function saveFile(input: InputOf<typeof kosDosyaKaydet>, ctx: HandlerContext): KosDosya {
  const { extraFacts, ...values } = input;
  checkCatalogRefs(ctx, values);
  // Must be read before saveRecord overwrites the row, or the change of stage could no longer be
  // seen. A new file has no lines yet and skips followFile.
  const before = input.id ? findById(ctx, kosFiles, input.id) : undefined;
  const file = saveRecord(ctx, FILE, {
    ...values,
    ...editedOf(input),
    extraFacts: Object.keys(extraFacts).length ? JSON.stringify(extraFacts) : null,
  });
  if (before) followFile(ctx, before, file);
  return kosDosyaDto(file);
}

/** The record that a save corrects, which must stand under the same file. */
function editedUnder<T extends CompanyRecordTable>(
  ctx: HandlerContext,
  table: T,
  noun: string,
  { id, companyId, fileId }: { id?: string | undefined; companyId: string; fileId: string },
  fileOf: (row: T['$inferSelect']) => string,
): T['$inferSelect'] | null {
  if (!id) return null;
  const row = requireOwned(ctx, table, { id, companyId }, noun);
  // Belonging to the company isn't enough: without this check a save could move a record into
  // another file of the same company.
  if (fileOf(row) !== fileId) throw fieldError('id', `${noun} bu dosyaya ait değil.`);
  return row;
}

export function saveCredit(input: InputOf<typeof kosKrediKaydet>, ctx: HandlerContext): KosCreditRow {
  const { companyId, fileId, bankStatus, bankAllocatedMinor } = input;
  const file = openFile(ctx, companyId, fileId);
  const isAllocated = bankStatus === 'tahsis_edildi' || bankStatus === 'kullandirildi';
  if (isAllocated && bankAllocatedMinor === null)
    throw fieldError(
      'bankAllocatedMinor',
      'Banka tahsis etti olarak işaretlendi; bankanın tahsis ettiği tutarı girin.',
    );
  // Called for its checks alone; the row it returns isn't needed.
  editedUnder(ctx, kosCredits, 'Kredi', input, (credit) => credit.fileId);
  // Whether the bank refused decides if the lines tied to a credit are still expected, so the file
  // is read with its credits on both sides of the save and its lines are followed.
  const before = readWithCredits(ctx.db, file);
  const credit = saveRecord(ctx, CREDIT, { ...input, ...editedOf(input) });
  followLines(ctx, before, readWithCredits(ctx.db, file));
  return credit;
}

/** Money goes back of what a line of the same file was paid; what is a support itself can't be that. */
function checkReturned(
  ctx: HandlerContext,
  id: string,
  before: KosSupportLineRow | null,
  { companyId, fileId }: { companyId: string; fileId: string },
): void {
  const lines = listKosSupportLines(ctx.db, { companyIds: [companyId], fileIds: [fileId] });
  const paid = lines.find((line) => line.id === id);
  if (!paid || paid.id === before?.id || paid.returnsLineId || paid.paidMinor === null)
    throw fieldError(
      'returnsLineId',
      'İadesi yapılan satır, bu dosyanın ödenmiş bir destek satırı olmalıdır.',
    );
  // A line with a support record, or one that other lines already pay back, can't turn into a
  // return itself; otherwise a return could point to another return.
  if (before && (before.supportId || lines.some(({ returnsLineId }) => returnsLineId === before.id)))
    throw fieldError('returnsLineId', 'Bu satır bir destektir; iadeyi ayrı bir satır olarak ekleyin.');
}

export function saveSupportLine(
  input: InputOf<typeof kosDestekSatiriKaydet>,
  ctx: HandlerContext,
): KosSupportLineRow {
  const { companyId, fileId, creditId } = input;
  const file = readWithCredits(ctx.db, openFile(ctx, companyId, fileId));
  const before = editedUnder(ctx, kosSupportLines, LINE.noun, input, (line) => line.fileId);
  const booked =
    before && bookedLine(before, bookedItems(ctx.db, [before.cashflowItemId]).get(before.cashflowItemId));
  // While the cash item is booked, the line is shown with the item's payment. If the form sends
  // that back unchanged, the stored values are kept, so that the line opens again when the booking
  // is undone.
  const money = before && booked ? storedUnlessChanged(input, before, booked) : input;
  const { state, paidMinor, paidOn } = money;
  if (creditId && findById(ctx, kosCredits, creditId)?.fileId !== fileId)
    throw fieldError('creditId', 'Kredi bu dosyaya ait değil.');
  if (state === 'odendi' && (paidMinor === null || !paidOn))
    throw fieldError(
      paidMinor === null ? 'paidMinor' : 'paidOn',
      'Ödendi olarak işaretlenen satır için ödenen tutarı ve ödeme tarihini girin.',
    );
  if (!isOpenLine({ state })) checkPaidOn(ctx, paidOn);
  if (input.returnsLineId) checkReturned(ctx, input.returnsLineId, before, input);
  const saved = saveRecord(ctx, LINE, { ...input, state, paidMinor, paidOn, ...editedOf(input) });
  // If this item is a booked movement in the other direction, the early return below keeps
  // followLine away from it, and the cleared link lets a refund get an item of its own. The second
  // write starts from saved.version and its row is returned, so the caller gets the latest
  // version.
  const item = saved.cashflowItemId ? findById(ctx, cashflowItems, saved.cashflowItemId) : undefined;
  // Money that came in stays in the plan as received; giving it back is a movement of its own.
  if (item?.status === 'gerceklesti' && isOpenLine(saved) && item.kind !== movementOf(saved))
    return saveWithHistory(
      kosSupportLines,
      { id: saved.id, version: saved.version, cashflowItemId: null },
      ctx.repo,
      'Gerçekleşmiş nakit kaleminden ayrıldı',
    );
  followLine(ctx, before && { file, line: before }, { file, line: saved });
  return saved;
}
