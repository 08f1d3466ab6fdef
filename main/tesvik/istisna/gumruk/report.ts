/*
 * Builds the customs part of the exemption report for one company as of a given day. The files are
 * read once, each with its records and its evaluation, and the same list goes to every section.
 * Quantities, balances and tax sums come from the evaluation, while declarations and events come
 * from the records through recordDtos. Cells keep apart what is zero, what is still awaited and
 * what is only a partial sum.
 */
import { type Decimal, decimalText } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import type { ReportCell, ReportSection } from '#shared/rapor/document.ts';
import { DOCUMENT_STATE_LABELS, type TaxResult } from '#shared/tesvik/istisna/gumruk/evaluation.ts';
import {
  GUMRUK_FILE_STATUS_LABELS,
  GUMRUK_PATHWAY_LABELS,
  GUMRUK_USAGE_LABELS,
} from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import type { Db } from '../../../db/connection.ts';
import type { ExemptionReportPart } from '../report.ts';
import { readFiles } from './files.ts';
import { recordDtos } from './records.ts';

/**
 * Taken from the reader itself, so the sections follow any change in what it returns.
 */
type Files = ReturnType<typeof readFiles>['files'];

/** A value that nobody has entered shows as awaited, not as zero. */
const known = (value: string | null): ReportCell => (value === null ? { value, status: 'eksik' } : value);
/**
 * A Decimal of zero is an object and therefore truthy, so it is shown as an amount of 0; only null
 * becomes an awaited cell.
 */
const money = (amount: Decimal | null, currency = 'TRY'): ReportCell =>
  amount ? { value: decimalToMinor(amount), currency } : { value: null, status: 'eksik' };

/**
 * Spread into each quantity column, so that all of them show two decimals.
 */
const qty = { type: 'sayi', decimals: 2 } as const;

/**
 * One row per file. This section is also used when there are no files, so it has to work with an
 * empty list.
 */
const filesSection = (files: Files): ReportSection => ({
  type: 'table',
  heading: 'Gümrük muafiyeti dosyaları',
  columns: [
    { key: 'code', label: 'Dosya' },
    { key: 'title', label: 'Adı', weight: 2 },
    { key: 'project', label: 'Proje', weight: 2 },
    { key: 'pathway', label: 'Yol', weight: 2 },
    { key: 'state', label: 'Durum' },
    { key: 'document', label: 'Muafiyet belgesi' },
    { key: 'until', label: 'Geçerlilik', type: 'tarih' },
    { key: 'blockers', label: 'Engel', type: 'tamsayi' },
  ],
  rows: files.map(({ file, evaluation }) => ({
    code: file.code,
    title: file.title,
    project: file.projectLabel ?? 'Bağlı değil',
    pathway: GUMRUK_PATHWAY_LABELS[file.pathway],
    state: GUMRUK_FILE_STATUS_LABELS[file.fileStatus],
    document: DOCUMENT_STATE_LABELS[evaluation.document.state],
    until: file.docValidUntil,
    blockers: evaluation.blockers.length,
  })),
});

/**
 * One row per item. The approved quantity and the balance go through known, because an item may
 * have no approved quantity yet and then has no balance to show either.
 */
const itemsSection = (files: Files): ReportSection => ({
  type: 'table',
  heading: 'Muafiyet belgelerindeki eşya ve makineler',
  columns: [
    { key: 'file', label: 'Dosya' },
    { key: 'item', label: 'Kalem', weight: 2 },
    { key: 'approved', label: 'Onaylı miktar', ...qty },
    { key: 'imported', label: 'İthal edilen', ...qty },
    { key: 'balance', label: 'Bakiye', ...qty },
    { key: 'used', label: 'Kullanımda', ...qty },
    { key: 'offPurpose', label: 'Amaç dışı', ...qty },
    { key: 'returned', label: 'İade / ihraç', ...qty },
  ],
  rows: files.flatMap(({ file, evaluation }) =>
    evaluation.items.map((item) => ({
      file: file.code,
      item: item.label,
      approved: known(decimalText(item.effectiveQty)),
      imported: decimalText(item.importedQty),
      balance: known(decimalText(item.balanceQty)),
      used: decimalText(item.usedQty),
      offPurpose: decimalText(item.offPurposeQty),
      returned: decimalText(item.returnedQty),
    })),
  ),
});

/**
 * One row per line, not per declaration, so a declaration without lines doesn't appear. A line
 * without a value shows as awaited; a value without a currency is shown in TRY.
 */
const declarationsSection = (files: Files): ReportSection => ({
  type: 'table',
  heading: 'İthalat beyannameleri',
  columns: [
    { key: 'file', label: 'Dosya' },
    { key: 'no', label: 'Beyanname', weight: 2 },
    { key: 'date', label: 'Tarih', type: 'tarih' },
    { key: 'item', label: 'Kalem', weight: 2 },
    { key: 'qty', label: 'Miktar', ...qty },
    { key: 'value', label: 'Değer', type: 'para' },
  ],
  rows: files.flatMap(({ file, records }) =>
    recordDtos(records).declarations.flatMap(({ declarationNo, declarationDate, lines }) =>
      lines.map((line) => ({
        file: file.code,
        no: declarationNo,
        date: declarationDate,
        item: line.itemLabel,
        qty: line.qty,
        value:
          line.valueMinor === null
            ? { value: null, status: 'eksik' as const }
            : { value: line.valueMinor, currency: line.currency ?? 'TRY' },
      })),
    ),
  ),
});

/**
 * The quantity is renamed while unpacking, as qty already names the column format here. The
 * evidence reference stands in only where the note is null; an empty note stays as it is.
 */
const eventsSection = (files: Files): ReportSection => ({
  type: 'table',
  heading: 'Eşyanın kullanımı ve olaylar',
  columns: [
    { key: 'file', label: 'Dosya' },
    { key: 'item', label: 'Kalem', weight: 2 },
    { key: 'kind', label: 'Olay', weight: 2 },
    { key: 'date', label: 'Tarih', type: 'tarih' },
    { key: 'qty', label: 'Miktar', ...qty },
    { key: 'note', label: 'Açıklama', weight: 2 },
  ],
  rows: files.flatMap(({ file, records }) =>
    recordDtos(records).events.map(({ itemLabel, kind, eventDate, qty: quantity, note, evidenceRef }) => ({
      file: file.code,
      item: itemLabel,
      kind: GUMRUK_USAGE_LABELS[kind],
      date: eventDate,
      qty: quantity,
      note: note ?? evidenceRef,
    })),
  ),
});

/** While a line lacks its assessment no sum is final; without any assessment there is none. */
function taxCell({ assessed, assessedKnown, notes }: TaxResult, amount: Decimal): ReportCell {
  // Every line is assessed, so the sum is final, even if it is zero.
  if (assessedKnown) return money(amount);
  // The test is on the assessed sum, not on the amount of this cell. Without any assessment the
  // paid or exempt cell shows as awaited too, rather than as 0.
  if (assessed.isZero()) return money(null);
  // If one line is assessed at 1,000 and another not at all, the cell shows 1,000 marked as
  // partial, with the last note of the tax as its explanation.
  return { value: decimalToMinor(amount), status: 'kismi', note: notes.at(-1) ?? '' };
}

/**
 * One row per file and tax. Files without lines are left out, as they would only add rows without
 * amounts.
 */
const taxesSection = (files: Files): ReportSection => ({
  type: 'table',
  heading: 'İthalat vergileri ve muafiyet',
  columns: [
    { key: 'file', label: 'Dosya' },
    { key: 'tax', label: 'Vergi', weight: 2 },
    { key: 'assessed', label: 'Tahakkuk', type: 'para' },
    { key: 'exempt', label: 'Muaf', type: 'para' },
    { key: 'open', label: 'Muafiyeti doğrulanmayan', type: 'para' },
    { key: 'payable', label: 'Ödenecek', type: 'para' },
    { key: 'paid', label: 'Ödenen', type: 'para' },
    { key: 'forgone', label: 'Amaç dışı miktara düşen', type: 'para' },
  ],
  rows: files
    .filter(({ records }) => records.lines.length)
    .flatMap(({ file, evaluation }) =>
      evaluation.taxes.map((tax) => {
        // Collects the share of this tax from every off-purpose entry; an entry without one adds
        // nothing. If none is left the cell is plain null, which means that nothing applies,
        // whereas money(null) would show it as awaited.
        const forgone = evaluation.offPurpose.flatMap((entry) => entry.forgone[tax.kind] ?? []);
        return {
          file: file.code,
          tax: tax.label,
          assessed: taxCell(tax, tax.assessed),
          exempt: taxCell(tax, tax.exemptConfirmed),
          open: taxCell(tax, tax.exemptUnverified),
          payable: taxCell(tax, tax.payable),
          paid: taxCell(tax, tax.paid),
          forgone: forgone.length ? money(topla(forgone)) : null,
        };
      }),
    ),
});

/**
 * The parts of the report have to agree with each other, so sections, notes and record links all
 * come from a single reading.
 */
export function gumrukReportPart(db: Db, companyId: string, today: string): ExemptionReportPart {
  const { files, notes } = readFiles(db, { companyId, today });
  // Without files only the first table is returned, as an empty one. Each record links the code of
  // a file to its id, so the reader can get from the report to the file.
  return {
    sections: files.length
      ? [
          filesSection(files),
          itemsSection(files),
          declarationsSection(files),
          eventsSection(files),
          taxesSection(files),
        ]
      : [filesSection(files)],
    notes,
    records: files.map(({ file }) => ({ name: file.code, place: { parametreler: { dosya: file.id } } })),
    parameters: { parameters: [], missingParameters: [], unverified: false },
  };
}
