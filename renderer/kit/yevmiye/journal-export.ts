/*
 * Turns suggested journal entries into two forms for taking away: plain text for the clipboard and
 * a table for the file export. The text carries warnings and notes along, whereas the table holds
 * nothing but the entry lines.
 */
import { minorToMoneyText } from '#shared/text/money-input.ts';
import type { JournalEntryProposal } from '#shared/vergi/yevmiye/proposal.ts';
import { entryHeading, entryNotes, lineName } from '#shared/vergi/yevmiye/texts.ts';
import type { TableExport } from '../table/table-export.ts';

/**
 * A side without an amount gives an empty cell, which keeps the tabs in place; a zero is still
 * written out.
 */
const amountText = (minor: number | null) => (minor === null ? '' : minorToMoneyText(minor));

/** Tabs part the cells, so that the lines land in a spreadsheet's columns. */
export const journalText = (entries: readonly JournalEntryProposal[]): string =>
  entries
    .map((entry, index) =>
      [
        entryHeading(entry, index),
        ...entry.lines.map((line) =>
          [line.account, lineName(line), amountText(line.debit), amountText(line.credit)].join('\t'),
        ),
        ...(entry.warnings ?? []),
        ...entryNotes(entry),
      ].join('\n'),
    )
    .join('\n\n');

export const journalTable = (entries: readonly JournalEntryProposal[]): TableExport => ({
  columns: [
    { key: 'entry', label: 'Madde', type: 'metin' },
    { key: 'date', label: 'Tarih', type: 'tarih' },
    { key: 'account', label: 'Hesap kodu', type: 'metin' },
    { key: 'name', label: 'Hesap adı', type: 'metin' },
    { key: 'debit', label: 'Borç', type: 'para' },
    { key: 'credit', label: 'Alacak', type: 'para' },
  ],
  rows: entries.flatMap(({ title, date, lines }, index) =>
    lines.map((line) => {
      // An entry without lines gives no row but keeps its number: if the second of three has none,
      // the rows are numbered 1 and 3.
      const { account, debit, credit } = line;
      return { entry: `${index + 1}. ${title}`, date, account, name: lineName(line), debit, credit };
    }),
  ),
});
