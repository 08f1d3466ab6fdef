// What a client's list is read with, and what comes of it.

import type { Row } from '../../../sheets/sheet.ts';
import type { BookType } from '../../../sirket/companies/book-types.ts';
import type { BookDocumentType, BookEntryKind, ExpenseCategory } from '../entries.ts';
import type { KeptCharge } from './book/charged-twice.ts';
import type { RefusedName } from './book/left-out-before.ts';
import type { DaysProceeds } from './book/left-out-proceeds.ts';
import type { ListedEntry } from './book/listed-entries.ts';
import type { CountedInvoice, SettledDocument } from './book/paid-invoices.ts';
import type { DaysCards } from './book/sold-by-cards.ts';
import type { Doubt } from './doubts.ts';
import type { ColumnQuestion, CountedColumn } from './headings/column-questions.ts';
import type { BookImportMapping } from './headings/columns.ts';
import type { NewSeller } from './judged/new-sellers.ts';
import type { BookedName } from './judged/unclear-entries.ts';
import type { CountedAs } from './outcome/counted-as.ts';
import { type ListReading, NOTHING_READ } from './outcome/list-reading.ts';
import type { Collection } from './owed/collection.ts';
import type { DutiesByMonth, TaxPaid } from './payroll/taxes-paid.ts';
import type { OtherTax } from './vat/bill-taxes.ts';

export interface ImportedEntry extends Collection {
  /** As the spreadsheet counts, from 1. */
  rowNo: number;
  /** Which of its row's entries it is; none where it is the only one. */
  part?: string;
  entryDate: string;
  documentNo: string | null;
  documentType: BookDocumentType;
  kind: BookEntryKind;
  expenseCategory: ExpenseCategory | null;
  counterparty: string | null;
  description: string;
  goods?: string;
  /** Off which month's premium the state's support was taken, where the sum proves that. */
  premiumMonth?: string;
  amountMinor: number;
  vatRate: string;
  vatMinor: number;
  vatWithheldMinor: number;
  withholdingMinor: number;
  /** What else than VAT its list has among its taxes, and the VAT of that. */
  besides?: { tax: OtherTax; amountMinor: number; vatMinor: number };
  /** Its amount and its total as its list has them, where they differ by more than its VAT, and what of that nobody can say. */
  asListed?: { amountMinor: number; totalMinor: number; openMinor: number };
}

export interface ImportedRows {
  entries: ImportedEntry[];
  skipped: { rowNo: number; reason: string }[];
  /** Those of the skipped rows whose documents no longer count. */
  cancelled: ImportedEntry[];
  /** Fees of this period by documents of an earlier one, whose book has to have them. */
  paidSince: ImportedEntry[];
  /** What other periods' books have to have. */
  ofOtherPeriods: ImportedEntry[];
  warnings: string[];
  /** Where the file's own figures contradict what was read: only the user can say which is right. */
  doubts: string[];
  /** Whether some of its rows belong into the book at all. */
  ofRows: Doubt[];
  /** What its columns are, where neither headings nor figures tell: the same each month. */
  questions: ColumnQuestion[];
  /** Of the columns that hold amounts. */
  columns: CountedColumn[];
  /** Rows that fit nothing a business earns or spends: they count once the user says so. */
  unclear: Doubt[];
  /** From whom the book has nothing yet. */
  newSellers: NewSeller[];
  /** Those that speak of debts, taxes, moved money or a home. */
  unsure: ImportedEntry[];
  /** What was received for work that may not be done yet. */
  advances: ImportedEntry[];
  /** What it leaves out as moved between one's own accounts. */
  moved: string[];
  isDutyTold: boolean;
  /** What may pay something that the book has from another list. */
  payments: ImportedEntry[];
  /** The documents whose payments it leaves out by itself. */
  settled: SettledDocument[];
  /** What the book has with the sums of those that nothing else pairs, by their places. */
  alike: { place: string; called: string; isFeeOfNextYear: boolean }[];
  /** Places of payments whose own document or payroll may not be written yet. */
  unwritten: string[];
  /** Places of those whose payroll stands in the year before, though this one has paid it and deducts what it pays. */
  paidLater: string[];
  /** What else those payrolls cost: it may have been paid in their own year. */
  paidEarlierMinor: number;
  /** Places of rows with such a sum that their user has kept beside it in earlier months. */
  keptBeside: string[];
  /** What else to say of them. */
  ofPayments: string;
  /** Those of a payroll's taxes whose sums prove what they hold, by their places. */
  taxes: (TaxPaid & { place: string })[];
  /** What of the premiums among them no other list has. */
  ofShares: string;
  /** Places of an employer's premiums that no other list has, and of wages whose payroll counts in no book: they pay nothing else. */
  ownShares: string[];
  /** What was taken for values that the file doesn't have. */
  assumptions: string[];
  /** What the entries of each kind are made of, and what counts for nothing. */
  countedAs: CountedAs[];
  reading: ListReading;
  /** Its user is asked whether the income is what came of sales that the book has with their VAT. */
  mayPaySales: boolean;
  /** What its user has left out, and as what the list is read with it and with what pays documents that count already. */
  leftOut: { entries: ImportedEntry[]; reading: ListReading } | null;
  /** What of that may be left out for good, and how many entries were left out by themselves. */
  refused: { names: RefusedName[]; byItself: number };
  /** What came by cards and from marketplaces, as far as it was left out. */
  proceeds: DaysProceeds[];
  /** How much of its sales cards paid. */
  cards: DaysCards[];
}

export interface ImportRules {
  /** The list as its user has it, where its rows are still the same. */
  given?: readonly Row[];
  /** The same rows with what counts for nothing as its user says: it may tell how his sales were paid. */
  whole?: readonly Row[];
  headerRow: number;
  mapping: BookImportMapping;
  defaultKind: BookEntryKind | null;
  bookType: BookType;
  /** Dues and gifts count once they are paid: an association or a building sells nothing. */
  livesOfDues?: boolean;
  /** A building's management pays no rent, but may be paid one. */
  ownsItsPlace?: boolean;
  naceCode?: string | null;
  /** Its owner's own invoices may stand among those of the business: both bear his number. */
  isOfOnePerson?: boolean;
  /** The title of a business that somebody owns. */
  ownedTitle?: string | null;
  startDate: string;
  endDate: string;
  /** A payment after it is merely planned. */
  today: string;
  /** By what names the book has entries already. */
  booked?: readonly BookedName[];
  /** With whom the book has ever traded, but for what the law doesn't deduct. */
  parties?: readonly string[];
  /** Up to which price a thing that lasts may be deducted at once; none where the ledger doesn't tell. */
  directLimitMinor?: number | null;
  /** What is paid with the taxes that were withheld from wages. */
  duties?: DutiesByMonth;
  /** What the book has with VAT or withheld tax: a later list may have its payments. */
  invoices?: readonly CountedInvoice[];
  /** What the book has of other lists, which may tell the same money. */
  listed?: readonly ListedEntry[];
  /** The rents that it has, typed or listed: they tell which one its business pays. */
  rents?: readonly ListedEntry[];
  /** Those of `listed` that other files of this list brought. */
  ofSameList?: ReadonlySet<ListedEntry>;
  /** What other lists leave out as moved between one's own accounts. */
  moved?: readonly string[];
  /** The months of which the book has income from other lists. */
  earnedElsewhere?: readonly string[];
  /** The contents of what the book has: nothing is asked about it again. */
  written?: ReadonlySet<string>;
  /** The contents of what its user has cancelled and written anew: an import leaves it out by itself. */
  replaced?: ReadonlySet<string>;
  /** What its user has cancelled. */
  withdrawn?: readonly (CountedInvoice & Pick<ImportedEntry, 'documentType'>)[];
  /** The numbers of what was typed by hand, as an invoice in another currency has to be. */
  typedNumbers?: readonly string[];
  /** What its lists of orders had taken off the sales: a later list may have the invoices of that. */
  charges?: readonly KeptCharge[];
  /** The places of entries that its user leaves out. They prove how the list is read all the same. */
  leftOut?: readonly string[];
  /** What he left out of earlier files of the list, by its words. */
  refused?: readonly RefusedName[];
  /** What its user knows already of the duty in a payment of VAT. */
  isDutyTold?: boolean;
  /** Whose payments the company's lists have left out already. */
  settledBefore?: readonly SettledDocument[];
  /** What cards paid of the sales of other lists, and what of it others left out as the money of sales, soon or late. */
  ofCards?: Readonly<Record<'sold' | 'paid' | 'late', readonly DaysCards[]>>;
}

export const NOTHING_IMPORTED: ImportedRows = {
  entries: [],
  skipped: [],
  cancelled: [],
  paidSince: [],
  ofOtherPeriods: [],
  warnings: [],
  doubts: [],
  ofRows: [],
  questions: [],
  columns: [],
  unclear: [],
  newSellers: [],
  unsure: [],
  advances: [],
  moved: [],
  isDutyTold: false,
  payments: [],
  settled: [],
  alike: [],
  unwritten: [],
  paidLater: [],
  paidEarlierMinor: 0,
  keptBeside: [],
  ofPayments: '',
  taxes: [],
  ofShares: '',
  ownShares: [],
  assumptions: [],
  countedAs: [],
  reading: NOTHING_READ,
  mayPaySales: false,
  leftOut: null,
  refused: { names: [], byItself: 0 },
  proceeds: [],
  cards: [],
};
