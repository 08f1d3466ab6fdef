/*
 * Lays out the selected journal entries as report sections, framed by an introduction and a
 * closing disclaimer. The selections are applied first, so the numbers in headings and sheet names
 * count only the variants that are printed. An entry with lines becomes a table with totals, and
 * one without lines becomes messages.
 */
import type { ReportColumn, ReportSection } from '../../rapor/document.ts';
import { type JournalSelections, selectJournalEntries } from './choices.ts';
import { entryTotals, type JournalEntryProposal } from './proposal.ts';
import {
  entryHeading,
  entryNotes,
  JOURNAL_DISCLAIMER,
  JOURNAL_INTRODUCTION,
  JOURNAL_SECTION_TITLE,
  lineName,
} from './texts.ts';

/**
 * The keys must match the fields of the rows and of the totals built in entrySections.
 */
const COLUMNS: readonly ReportColumn[] = [
  { key: 'account', label: 'Hesap kodu', type: 'metin' },
  { key: 'name', label: 'Hesap adı', type: 'metin', weight: 3 },
  { key: 'debit', label: 'Borç', type: 'para' },
  { key: 'credit', label: 'Alacak', type: 'para' },
];

/** The suggested entries of a result as a document prints them; nothing at all without any. */
export function journalReportSections(
  journal: readonly JournalEntryProposal[] | undefined,
  selections?: JournalSelections,
): ReportSection[] {
  const entries = selectJournalEntries(journal, selections);
  if (!entries.length) return [];
  return [
    { type: 'paragraph', heading: JOURNAL_SECTION_TITLE, text: JOURNAL_INTRODUCTION },
    ...entries.flatMap(entrySections),
    { type: 'warning', level: 'bilgi', title: 'Sorumluluk', messages: [JOURNAL_DISCLAIMER] },
  ];
}

function entrySections(entry: JournalEntryProposal, index: number): ReportSection[] {
  const { lines, warnings = [] } = entry;
  const heading = entryHeading(entry, index);
  const notes = entryNotes(entry);
  // No lines means a note or a missing amount. Warnings come first, so the reader learns what is
  // lacking before the explanation.
  if (!lines.length) {
    const explained: ReportSection = { type: 'warning', level: 'bilgi', title: heading, messages: notes };
    return warnings.length
      ? [{ type: 'warning', level: 'uyari', title: heading, messages: warnings }, explained]
      : [explained];
  }
  // The totals are added up from the same kuruş values that the rows show.
  const { debit, credit } = entryTotals(entry);
  const table: ReportSection = {
    type: 'table',
    heading,
    sheetName: `Yevmiye ${index + 1}`,
    columns: COLUMNS,
    rows: lines.map((line) => ({
      account: line.account,
      name: lineName(line),
      debit: line.debit,
      credit: line.credit,
    })),
    totals: { debit, credit },
    totalsLabel: 'Toplam',
    source: notes.join(' '),
  };
  // The warning needs no title here, as it follows the table that carries the heading.
  return warnings.length ? [table, { type: 'warning', level: 'uyari', messages: warnings }] : [table];
}
