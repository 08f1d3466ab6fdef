// As what money entries are judged. Whoever chooses "Emtia satışı" for a whole list says nothing of the loan among its rows: that
// is money that came.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { cellText } from '../../../../sheets/sheet.ts';
import { type BookEntryKind, PURCHASE_KINDS } from '../../entries.ts';
import type { BookNames } from '../book/book-names.ts';
import { kindNamed } from '../headings/cells.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import { cellIn } from '../list/amounts.ts';
import type { BookList } from '../list/book-list.ts';
import { areRowsNumbered, hasPaper } from './unclear-entries.ts';

export interface EntryMoney {
  /** An entry's description, folded. */
  textOf: (entry: ImportedEntry) => string;
  /** With the sign of what was paid or received, by the entries' places and by themselves. */
  plain: readonly ImportedEntry[];
  plainOf: (entry: ImportedEntry) => ImportedEntry;
  /** Whether a minus alone tells that some of it was paid. */
  isTurned: boolean;
  /** As income or cost. */
  moneyOf: (entry: ImportedEntry) => ImportedEntry;
  isReceived: (entry: ImportedEntry) => boolean;
  isPaidOut: (entry: ImportedEntry) => boolean;
  /** Whether its user's choice says enough of it. */
  isToldByChoice: (entry: ImportedEntry) => boolean;
  /** Money without a tax or a document. */
  unproven: readonly ImportedEntry[];
  hasNoPaper: (entry: ImportedEntry) => boolean;
}

const MONEY_OF: Readonly<Record<BookEntryKind, BookEntryKind>> = {
  emtia_satis: 'gelir',
  gelir: 'gelir',
  emtia_alis: 'gider',
  gider: 'gider',
  demirbas: 'gider',
  kkeg: 'kkeg',
};

/** A description that ends so names what lowers the rows beside it. */
export const LOWERING = /\b(?:iade(?:si|ler)?|iskonto(?:su)?|indirim(?:i)?)$/;

export function entryMoneyOf(
  list: BookList,
  entries: readonly ImportedEntry[],
  { withSigns }: BookNames,
  returned: ReadonlySet<number>,
): EntryMoney {
  const { rows, mapping } = list;
  const texts = new Map(entries.map((entry) => [entry, normalizeImportText(entry.description)]));
  const textOf = (entry: ImportedEntry) => texts.get(entry) ?? '';
  const plain = withSigns(entries);
  const plainBy = new Map(entries.map((entry, at) => [entry, plain[at] ?? entry]));
  const plainOf = (entry: ImportedEntry) => plainBy.get(entry) ?? entry;
  const isTurned = entries.some((entry) => plainOf(entry).kind !== entry.kind);
  const isChosen = ({ kind, rowNo }: ImportedEntry) =>
    kind === list.defaultKind &&
    !list.sections.kindAt(rowNo - 1) &&
    !kindNamed(cellIn(rows[rowNo - 1] ?? [], mapping, 'kind'));
  const moneyBy = new Map(
    entries.map((entry) => {
      const { kind } = plainOf(entry);
      const side = isChosen(entry) ? MONEY_OF[kind] : kind;
      return [entry, side === entry.kind ? entry : { ...entry, kind: side }];
    }),
  );
  const moneyOf = (entry: ImportedEntry) => moneyBy.get(entry) ?? entry;
  const isReceived = (entry: ImportedEntry) => moneyOf(entry).kind === 'gelir';
  const isPaidOut = (entry: ImportedEntry) => moneyOf(entry).kind === 'gider';
  const lowersOthers = (entry: ImportedEntry, { amountMinor } = entry) =>
    amountMinor < 0 && (returned.has(entry.rowNo) || LOWERING.test(textOf(entry)));
  // What only a minus tells to have been paid nobody has called a purchase. Among nothing but purchases a supplier's name tells
  // enough.
  const isOnlyBought =
    !isTurned &&
    !list.isAccountsList &&
    entries.every(
      (entry) =>
        PURCHASE_KINDS.includes(entry.kind) &&
        (plainOf(entry).amountMinor > 0 || lowersOthers(entry, plainOf(entry))),
    );
  // Money that was moved has neither a tax nor a document; a bank and a cash book number their own rows.
  const isAccount = list.isAccount || (list.isAccountsList && mapping.expenseAmount === undefined);
  const areNumbered = isAccount || areRowsNumbered(entries) || isTurned;
  const typeOf = ({ rowNo }: ImportedEntry) =>
    cellText(cellIn(rows[rowNo - 1] ?? [], mapping, 'documentType'));
  const unproven = entries.filter(
    (entry) =>
      (isReceived(entry) || isPaidOut(entry)) &&
      !entry.vatMinor &&
      !entry.withholdingMinor &&
      (!entry.documentNo || areNumbered) &&
      !hasPaper(entry, typeOf(entry)),
  );
  const papers = new Set(unproven);
  return {
    textOf,
    plain,
    plainOf,
    isTurned,
    moneyOf,
    isReceived,
    isPaidOut,
    isToldByChoice: (entry) => moneyOf(entry) !== entry && (isOnlyBought || lowersOthers(entry)),
    unproven,
    hasNoPaper: (entry) => papers.has(entry),
  };
}
