/*
 * Turns a company's active stamp duty records into their part of the exemption report: a table,
 * the notes, a link to each record and the legal parameters used. Records come through readItems,
 * the same path as the list on screen, so both carry the same notes. The amounts are those saved
 * with the record, not a fresh evaluation; a changed legal value shows up in the notes instead.
 */
import type { DamgaItem } from '#shared/contracts/tesvik/istisna/damga.ts';
import { mergeSummaries } from '#shared/parametre/uses.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { DAMGA_BASIS_DEFS } from '#shared/tesvik/istisna/damga/bases.ts';
import { DAMGA_VERDICT_LABELS } from '#shared/tesvik/istisna/damga/result.ts';
import { DAMGA_DOC_LABELS } from '#shared/tesvik/veri/stamp-duty-kinds.ts';
import type { Db } from '../../../db/connection.ts';
import type { ExemptionReportPart } from '../report.ts';
import { readItems } from './items.ts';

/**
 * The first five cells come from the row itself. The amounts need a readable snapshot, and without
 * one those cells are left out while the record keeps its line.
 */
const itemsSection = (items: readonly DamgaItem[]): ReportSection => ({
  type: 'table',
  heading: 'Damga vergisi ve harç değerlendirmeleri',
  columns: [
    { key: 'title', label: 'Belge', weight: 2 },
    { key: 'kind', label: 'Türü', weight: 2 },
    { key: 'date', label: 'Tarih', type: 'tarih' },
    { key: 'basis', label: 'Dayanak', weight: 2 },
    { key: 'verdict', label: 'İstisna' },
    { key: 'base', label: 'Bedel (TL)', type: 'para' },
    { key: 'before', label: 'İstisnasız vergi', type: 'para' },
    { key: 'exempt', label: 'İstisna edilen', type: 'para' },
    { key: 'payable', label: 'Ödenecek vergi', type: 'para' },
    { key: 'ifExempt', label: 'Doğrulanırsa ödenecek', type: 'para' },
    { key: 'fee', label: 'Harç', type: 'para' },
  ],
  rows: items.map(({ title, docKind, docDate, basis, basisVerdict, snapshot }) => ({
    title,
    kind: DAMGA_DOC_LABELS[docKind],
    date: docDate,
    basis: DAMGA_BASIS_DEFS[basis].label,
    verdict: DAMGA_VERDICT_LABELS[basisVerdict],
    ...(snapshot && {
      base: figureCell(snapshot.baseTry),
      before: figureCell(snapshot.taxBeforeExemption),
      exempt: figureCell(snapshot.exemptTax),
      payable: figureCell(snapshot.taxPayable),
      ifExempt: figureCell(snapshot.taxIfExempt),
      fee: figureCell(snapshot.fee),
    }),
  })),
});

export function damgaReportPart(db: Db, companyId: string): ExemptionReportPart {
  const { items, notes } = readItems(db, { companyId, includeArchived: false });
  // The parameters are merged from the saved snapshots, so they match the amounts in the table. A
  // record without a snapshot adds none.
  return {
    sections: [itemsSection(items)],
    notes,
    records: items.map(({ id, title }) => ({
      name: title,
      place: { parametreler: { sekme: 'kayitlar' }, satir: id },
    })),
    parameters: mergeSummaries(...items.flatMap(({ snapshot }) => snapshot ?? [])),
  };
}
