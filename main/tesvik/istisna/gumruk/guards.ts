// What every write to a customs exemption file is held against.

import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { D, type Decimal, ZERO } from '#shared/money/decimal.ts';
import { declarationFits, effectiveApprovedQty, sumOfQty } from '#shared/tesvik/istisna/gumruk/quantities.ts';
import { formatDate } from '#shared/text/dates.ts';
import { findById } from '../../../db/history/save.ts';
import { istisnaGumrukFiles, istisnaGumrukItems } from '../../../db/schema/index.ts';
import type { GumrukFileRow, GumrukItemRow } from '../../../db/stores/tesvik/istisna/gumruk.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { requireOwned } from '../../../router/guards.ts';
import { countedLines, type GumrukRecords, gumrukData, loadGumruk } from './records.ts';

/**
 * Closes the not-found messages for an item, here and in assertDeclarationLines.
 */
const PICK = 'Listeden geçerli bir kayıt seçin.';

/** The file with its active records, which may still change. */
export function requireOpenFile(
  ctx: Pick<HandlerContext, 'db'>,
  { fileId, companyId }: { fileId: string; companyId: string },
): GumrukRecords {
  // The lookup takes the id together with the company, so a file id alone isn't enough to reach a
  // file.
  const file: GumrukFileRow = requireOwned(
    ctx,
    istisnaGumrukFiles,
    { id: fileId, companyId },
    'Gümrük dosyası',
  );
  // Archiving (status) and the course of the file (fileStatus) are separate columns. The archive
  // is judged first, so an archived file that is also closed gets the archive message.
  if (file.status !== 'aktif')
    throw fieldError(
      'fileId',
      'Arşivdeki gümrük dosyasında değişiklik yapılamaz. Önce dosyayı yeniden etkinleştirin.',
    );
  if (file.fileStatus === 'kapandi') throw fieldError('fileId', 'Kapatılmış dosyada değişiklik yapılamaz.');
  if (file.fileStatus === 'iptal') throw fieldError('fileId', 'İptal edilen dosyada değişiklik yapılamaz.');
  // Without the third argument only active rows are loaded, so the checks that use this result
  // don't see archived items, declarations, lines or events.
  return loadGumruk(ctx.db, file);
}

export function requireItem(
  ctx: Pick<HandlerContext, 'db'>,
  { fileId, itemId }: { fileId: string; itemId: string },
): GumrukItemRow {
  const item = findById(ctx, istisnaGumrukItems, itemId);
  // A missing item yields undefined here, which differs from any fileId, so an unknown id and an
  // item of another file end in the same message.
  if (item?.fileId !== fileId) throw fieldError('itemId', bulunamadiIletisi('Kalem bu dosyada', PICK));
  if (item.status !== 'aktif') throw fieldError('itemId', 'Arşivdeki kalem seçilemez.');
  return item;
}

/** A record that is edited under another file, declaration or item than its own is as good as none. */
export function assertSameParent(same: boolean, noun: string): void {
  if (!same) throw new ZvError('BULUNAMADI', bulunamadiIletisi(noun));
}

/** What was imported of each item on which day, without the lines that are about to be replaced. */
export function importsOf(records: GumrukRecords, replaced: ReadonlySet<string> = new Set()) {
  // Lines carry no date of their own; it comes from their declaration.
  const days = new Map(records.declarations.map(({ id, declarationDate }) => [id, declarationDate]));
  const lines = Map.groupBy(
    countedLines(records).filter(({ id }) => !replaced.has(id)),
    ({ itemId }) => itemId,
  );
  // The grouping is done once and the returned function only looks up, so a caller can ask for
  // many items. An item without imports gives an empty list.
  return (itemId: string) =>
    (lines.get(itemId) ?? []).map(({ qty, declarationId }) => ({
      qty: D(qty),
      date: days.get(declarationId) ?? '',
    }));
}

/**
 * Sums all counted lines whatever their date, later declarations included.
 */
export const importedQty = (records: GumrukRecords, itemId: string): Decimal =>
  sumOfQty(importsOf(records)(itemId));

interface Declared {
  itemId: string;
  qty: string;
}

/**
 * Holds the lines of one declaration against the document and its balance, on that day and on those of later imports;
 * lines of one item add up.
 */
export function assertDeclarationLines(
  records: GumrukRecords,
  declarationDate: string,
  lines: readonly Declared[],
  replaced?: ReadonlySet<string>,
): void {
  const { docNo, docDate, docValidUntil } = records.file;
  const data = gumrukData(records, declarationDate);
  const importsOfItem = importsOf(records, replaced);
  const added = new Map<string, Decimal>();
  // The document checks sit inside the loop, so a declaration without lines passes even while the
  // file has no document number.
  for (const { itemId, qty } of lines) {
    if (!docNo)
      throw fieldError(
        'fileId',
        'Önce muafiyet belgesini (tür, numara, tarih, geçerlilik) dosyaya kaydedin; belge olmadan beyanname girilemez.',
      );
    // Dates compare as year-first text and both bounds are inclusive: a document from 2026-03-01
    // to 2026-12-31 admits both of these days, but neither 2026-02-28 nor 2027-01-01.
    if (docDate && declarationDate < docDate)
      throw fieldError(
        'declarationDate',
        `Beyanname tarihi belge tarihinden (${formatDate(docDate)}) önce olamaz; muafiyet belgesi henüz yokken beyan edilemez.`,
      );
    if (docValidUntil && declarationDate > docValidUntil)
      throw fieldError(
        'declarationDate',
        `Beyanname tarihi belgenin geçerlilik süresinden (${formatDate(docValidUntil)}) sonra; süre uzatımı ya da yeni belge olmadan muafiyetle beyan edilemez.`,
      );
    if (!D(qty).greaterThan(0)) throw fieldError('qty', 'Beyan edilen miktar sıfırdan büyük olmalıdır.');
    // The items in data are the active ones, so an archived item counts as not found.
    const item = data.items.find(({ id }) => id === itemId);
    if (!item) throw fieldError('itemId', bulunamadiIletisi('Kalem', PICK));
    // Two lines of 6 and 5 for one item are judged as 6 and then as 11, which exceeds an approval
    // of 10.
    const total = (added.get(itemId) ?? ZERO).plus(qty);
    added.set(itemId, total);
    // Lines being replaced are already left out here; otherwise an edited declaration would count
    // both its old and its new quantities.
    const imports = importsOfItem(itemId);
    const later = imports.flatMap(({ date }) => (date > declarationDate ? date : []));
    // A backdated import also uses up the balance of later days. With 10 approved, 10 imported on
    // 2026-04-11 and a revision to 20 on 2026-05-01, one more piece on 2026-04-01 fits that day (1
    // of 10) but fails on 2026-04-11 (11 of 10).
    for (const until of [declarationDate, ...new Set(later)]) {
      const fit = declarationFits(
        effectiveApprovedQty(item, data.events, until),
        sumOfQty(imports.filter(({ date }) => date <= until)),
        total,
      );
      if (!fit.ok) throw fieldError('qty', fit.message);
    }
  }
}
