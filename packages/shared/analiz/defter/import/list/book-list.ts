// A client's list with what its headings, its titles and its rows together say of its columns, before any row is read.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { columnsBehind } from '../../../../sheets/paper-names.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { type BookEntryKind, SALES_KINDS, SPENDING_KINDS } from '../../entries.ts';
import { carriedReader, isAccountsList, isOfAccount } from '../accounts/carried-rows.ts';
import { type OwnColumns, ownColumnsOf } from '../headings/own-columns.ts';
import { partyBeside } from '../headings/party-headings.ts';
import type { ImportRules } from '../imported-rows.ts';
import { isAdded, isIncome, isReadByKinds, type KindColumn } from '../kinds/kind-column.ts';
import { kindColumns } from '../kinds/kind-columns.ts';
import { nounOf } from '../kinds/vat-remarks.ts';
import { OWN_PRICE } from '../kinds/words.ts';
import { withChosenAlone } from '../orders/taken-off.ts';
import { collectionReader, withAnswers } from '../owed/collection.ts';
import { asChosenAgain } from '../payroll/chosen-again.ts';
import { namesStaff } from '../payroll/short-list.ts';
import { partsReader } from '../rows/entry-parts.ts';
import { hasInvoicesIn, type MeaningRules, tradedIn } from '../rows/row-meaning.ts';
import { sectionsOf } from '../sheets/sections.ts';
import { type CostBeside, costBeside, vatOfCostBeside } from '../trades/cost-beside.ts';
import { type BillTotals, billTotals } from '../vat/bill-totals.ts';
import { holdVatOfRates } from '../vat/vat-of-rates.ts';
import { isFilledAt } from './amounts.ts';
import { isSpent, type RowDays, rowDaysOf } from './row-days.ts';
import { ratedRows, type TaxSides, taxSidesOf } from './tax-sides.ts';
import { withDirection, withText } from './told-by-cells.ts';
import { costsTextReader, remarkReader } from './whose-text.ts';

/** What its user chose, and what each column holds. */
export interface ListColumns extends ImportRules {
  rows: readonly Row[];
  headings: Row;
  below: readonly Row[];
  /** A column for each kind of income or cost, where the list has them; its amounts are made of these if `isByKinds`. */
  kinds: readonly KindColumn[];
  isByKinds: boolean;
  /** A column of costs that no other column describes. */
  beside: CostBeside | null;
  /** Where receipts and expenses have a text, a day or a number each. */
  ownColumns: OwnColumns;
  /** Whether its costs are wages where nothing else tells what they were paid for. */
  paysStaff: boolean;
  /** The column that tells to whom or which place is let, and that of the goods. */
  tenant: number;
  goods: number;
}

export interface BookList extends ListColumns {
  taxes: TaxSides;
  /** Whether amounts hold the VAT of which only the rate stands beside them: null where it can't be known. */
  holdRatesVat: ReturnType<typeof holdVatOfRates>;
  isTextOfCost: ReturnType<typeof costsTextReader>;
  /** Whether a row's text says nothing of its income. */
  isRemark: ReturnType<typeof remarkReader>;
  days: RowDays;
  sections: ReturnType<typeof sectionsOf>;
  /** What a row is where neither it nor its title says so. */
  plainKind: BookEntryKind | null;
  meaning: Pick<MeaningRules, 'hasInvoices' | 'traded' | 'asides'>;
  readCollection: ReturnType<typeof collectionReader>;
  partyOf: ReturnType<typeof partyBeside>;
  isCarried: (at: number) => boolean;
  /** Its amounts are what came into an account and, with a minus, went out of it. */
  isAccount: boolean;
  /** Its columns are those of an account of money, whatever stands on it this month. */
  isAccountsList: boolean;
  readParts: ReturnType<typeof partsReader>;
  /** What its bills come to with their VAT. */
  totals: BillTotals;
}

/** Whose rent a row is, or that of which home. */
const LET_TO_OR_WHICH =
  /^(?:kiraci|tasinmaz|gayrimenkul|daire|konut|mulk|dukkan|is ?yeri)(?: (?:no|adi?))?\b/;

/** "Stok Adı", "Ürün/Hizmet", "Malzeme Kodu" */
const GOODS =
  /^(?:(?:stok|urun|mal|malzeme|emtia|hizmet|parca|kalem)(?:in)?(?: |$))+(?:adi|ismi|kodu|cinsi|aciklama\w*)?$/;

function columnsOf(sheetRows: readonly Row[], given: ImportRules): ListColumns {
  const { headerRow, defaultKind } = given;
  const { rows, mapping: chosen } = asChosenAgain(
    { rows: withChosenAlone(sheetRows, headerRow, given.mapping), mapping: given.mapping },
    headerRow,
    given.given,
  );
  const headings = rows[headerRow] ?? [];
  const below = rows.slice(headerRow + 1);
  const found = kindColumns(rows, headerRow);
  // Whoever says that a list is of costs has told whose prices they are, where no heading speaks of income.
  const areOwed =
    defaultKind !== null &&
    SPENDING_KINDS.includes(defaultKind) &&
    found.some((one) => !isAdded(one)) &&
    found.every(
      (one) => isAdded(one) || (isIncome(one) && !one.isReturned && OWN_PRICE.test(nounOf(one.heading))),
    );
  const kinds = areOwed ? found.map((one) => ({ ...one, kind: null })) : found;
  const answered = withAnswers(below, headings, withDirection(below, chosen), given.bookType);
  const { expenseAmount: _, ...owed } = answered;
  const told = withText(below, headings, areOwed ? owed : answered);
  const beside = costBeside(rows, headerRow, told, kinds, defaultKind);
  const besideVat = beside ? vatOfCostBeside(below, headings, told, beside.column) : undefined;
  const mapping = beside
    ? { ...told, expenseAmount: beside.column, ...(besideVat !== undefined && { expenseVat: besideVat }) }
    : told;
  // "İşçi Ödemesi" above money names nobody.
  const namesOf = (heading: Cell, column: number) =>
    kinds.some((one) => one.column === column) ? null : heading;
  const columnOf = (pattern: RegExp) =>
    headings.findIndex((heading) => pattern.test(normalizeImportText(heading)));
  return {
    ...given,
    rows,
    headings,
    below,
    mapping,
    kinds,
    isByKinds: isReadByKinds(headings, mapping, kinds),
    beside,
    ownColumns: ownColumnsOf(headings, mapping),
    paysStaff: !given.livesOfDues && namesStaff(headings.map(namesOf), mapping),
    tenant: defaultKind === 'gider' ? -1 : columnOf(LET_TO_OR_WHICH),
    goods: columnOf(GOODS),
  };
}

export function bookListOf(sheetRows: readonly Row[], given: ImportRules): BookList {
  const columns = columnsOf(sheetRows, given);
  const { rows, headerRow, headings, below, mapping, defaultKind, bookType } = columns;
  const taxes = taxSidesOf(columns);
  const { rated, ofCosts } = ratedRows(columns);
  return {
    ...columns,
    taxes,
    holdRatesVat: holdVatOfRates(rows, headerRow, mapping, {
      ...columns,
      sellsAll:
        !(defaultKind && SPENDING_KINDS.includes(defaultKind)) &&
        !rated.some((row) => isSpent(row, mapping)) &&
        (taxes.isRateOfIncome || (!ofCosts.length && !mayHaveRatedCosts(columns))),
    }),
    isTextOfCost: costsTextReader(columns),
    isRemark: remarkReader(columns),
    days: rowDaysOf(columns),
    sections: sectionsOf(rows, headerRow),
    plainKind: defaultKind ?? kindOfHeading(headings[mapping.kind ?? -1] ?? null),
    meaning: {
      hasInvoices: hasInvoicesIn(headings, below, mapping),
      traded: tradedIn(below, mapping, defaultKind),
      asides: columnsBehind(headings, mapping.documentType ?? mapping.kind ?? null),
    },
    readCollection: collectionReader(below, mapping, bookType),
    partyOf: partyBeside(rows, headerRow, mapping),
    isCarried: carriedReader(rows, headerRow, mapping),
    isAccount: isOfAccount(rows, headerRow, mapping),
    isAccountsList: !columns.beside && isAccountsList(headings, mapping),
    readParts: partsReader(rows, headerRow),
    totals: billTotals(headings, columns.isByKinds ? [] : below, mapping),
  };
}

/** Whether a column of costs is empty this month: next month's may have rates, and the list is read alike in both. */
const mayHaveRatedCosts = ({ headings, below, mapping: { expenseAmount = -1 } }: ListColumns): boolean =>
  expenseAmount >= 0 &&
  !isAdded({ heading: cellText(headings[expenseAmount]) }) &&
  !below.some((row) => isFilledAt(row, expenseAmount));

/** Of what has only a rate of VAT beside it; costs beside sales are of other papers. */
export const isVatWithin = ({ holdRatesVat, mapping, bookType }: BookList, kind: BookEntryKind): boolean =>
  holdRatesVat === true &&
  (bookType === 'basit_usul'
    ? !SALES_KINDS.includes(kind)
    : mapping.expenseAmount === undefined || SALES_KINDS.includes(kind));

/** "Gider adı" beside an amount of its own says nothing of the row's income. */
export const isOfCosts = (heading: Cell): boolean =>
  /^(?:gider|masraf|harcama)\b/.test(normalizeImportText(heading));

/** "Gider Kayıt Türü" holds expenses, whatever it calls them. */
function kindOfHeading(cell: Cell): BookEntryKind | null {
  const [, side] = /^(gelir|gider) (?!gelir|gider)/.exec(normalizeImportText(cell)) ?? [];
  return side === 'gelir' || side === 'gider' ? side : null;
}

/** What its columns are called, for a question about them. */
export const namedColumns = ({ headings }: ListColumns, columns: readonly number[]): { heading: string }[] =>
  columns.flatMap((column) => (column < 0 ? [] : { heading: cellText(headings[column]) }));
