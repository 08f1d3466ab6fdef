// Whether a list is a payroll, and where it has its workers and their money.
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../sheets/list-total.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { BOOK_IMPORT_DETECTION, matchColumn } from '../headings/layout.ts';
import { holdsAmounts } from '../kinds/measures.ts';
import { OF_MONTH } from '../kinds/words.ts';
import { toldBelow } from './foot.ts';
import { withInsuranceNamed } from './insurance.ts';
import {
  arePremiumsOfBoth,
  grossOf,
  isPartOf,
  LEAST_OF_NET,
  LOWERED_PREMIUMS,
  MOST_OF_NET,
  OWN_PREMIUMS,
  UNEMPLOYMENT,
  WHOLE_PREMIUMS,
} from './premium-rates.ts';
import { LEAST_WAGE, provenNames } from './proven-columns.ts';
import {
  COST,
  EARNED,
  EMPLOYERS,
  EMPLOYERS_SHARES,
  GROSS_WAGE,
  INCOME_TAX,
  isOfInsured,
  NET_WAGE,
  NO_PART,
  OF_EMPLOYER,
  OF_STAMP,
  OF_WAGE,
  PERSON,
  PREMIUM,
  STAFF,
  spelt,
  TOTAL,
  WAGE,
  WHEN,
} from './words.ts';

export interface Payroll {
  headerRow: number;
  texts: readonly string[];
  /** The rows of workers. */
  below: readonly Row[];
  /** Columns of amounts. */
  amounts: readonly number[];
  /** Columns of names; where rows are months, other costs may stand beside the wages. */
  people: readonly number[];
  /** Whether it is sure that an employer wrote it; a fee has a gross and a net amount, too. */
  isOfStaff: boolean;
  /** Whether a column is called so. */
  is(column: number, ...names: readonly RegExp[]): boolean;
  /** What each row has in a column, in kuruş. */
  valuesIn(column: number): Kurus;
}

export type Kurus = readonly number[];

/** Nobody else is paid for his leave or overtime. */
const OF_STAFF = /\b(?:isci|isveren)\b|\bizin (?:ucret|para)|\bfazla (?:mesai|calisma)/;

const MAYBE_PREMIUM = /\b(?:s[gs]k|sigorta|prim)\w*/;

const OF_JOB = /^(?:islem(?:ler)?|yapilan (?:is|islem)|musteri(?: adi)?|plaka|hizmet)$/;

/** A worker, his wage, what both sides pay of it, and what is left. */
const FEWEST_COLUMNS = 6;

/** "Toplam Gelir Vergisi" is what was withheld from a worker, unless his "Gelir Vergisi" stands beside it. */
function withOwnTaxes(texts: readonly string[]): string[] {
  const taxIn = (text: string) =>
    NO_PART.test(text) ? undefined : [INCOME_TAX, OF_STAMP].find((tax) => tax.test(text));
  return texts.map((text) => {
    const own = text.replace(/^toplam | toplami$/, '');
    const tax = taxIn(own);
    return tax && !texts.some((other) => taxIn(other) === tax) ? own : text;
  });
}

/** Headings without any word of a payroll, over a worker's own premiums; −1 without them. */
function headingsAbovePremiums(rows: readonly Row[]): number {
  return rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex((row, at) => {
    const first = rows[at + 1] ?? [];
    if (row.filter(cellText).length < FEWEST_COLUMNS || first.length < FEWEST_COLUMNS) return false;
    if (row.some((cell) => readNumber(cell).value || /\bkdv/.test(normalizeImportText(cell)))) return false;
    const amounts = [...first.keys()].map((column) => decimalToMinor(numberIn(first, column)));
    return amounts.some(
      (wage) =>
        wage >= LEAST_WAGE &&
        OWN_PREMIUMS.every((rate) => amounts.some((amount) => isPartOf(amount, wage, [rate]))),
    );
  });
}

/** "Maaş listesi", and the state's own "Sigortalı hizmet listesi" and "Aylık prim ve hizmet" */
const isTitle = (cell: Cell): boolean =>
  /\b(?:bordro|puantaj|maas|sigortali|prim ve hizmet)/.test(normalizeImportText(cell));

const DAYS_OF_MONTH = 30;
/** Whoever has worked for the whole month is paid for thirty days; "Gün" of fees is the day of each. */
export const arePaidForMonth = (below: readonly Row[], days: number): boolean =>
  below.filter((row) => numberIn(row, days).eq(DAYS_OF_MONTH)).length * 2 > below.length;

const OF_INSURED =
  /^prime esas kazanc|^s?pek\b|^(?:hak edilen |u )?(?:ucret|kazanc)(?:i|lar|lari)?(?: tutari?)?$/;

/** The state's list of those insured has the wages for which premiums are paid: gross ones. */
function textsOf(row: Row, below: readonly Row[]): readonly string[] {
  const texts = withInsuranceNamed(Array.from(row, spelt), below);
  return isOfInsured(texts) && !texts.some((text) => GROSS_WAGE.test(text))
    ? texts.map((text) => (EARNED.test(text) || OF_INSURED.test(text) ? 'brut ucret' : text))
    : texts;
}

/** Whether a foot tells what only an employer pays. */
const tellsEmployersCost = (below: readonly Row[]): boolean =>
  below.some((row) => {
    const text = spelt(row.find(cellText));
    return [COST, EMPLOYERS_SHARES, /^odenecek s[gs]k/].some((one) => one.test(text));
  });

const withTexts = (payroll: Payroll, texts: readonly string[]): Payroll => ({
  ...payroll,
  texts,
  is: (column, ...names) => names.some((one) => one.test(texts[column] ?? '')),
});

/** "Sigorta" or "Prim" beside a gross wage is what both sides pay of it, where it comes to that. */
function withPremiumsNamed(payroll: Payroll): Payroll {
  const { amounts, texts, is, valuesIn } = payroll;
  const wages = amounts.filter((column) => is(column, GROSS_WAGE));
  const isOfBoth = (column: number) =>
    /\b(?:sigorta\w*|prim\w*)\b/.test(texts[column] ?? '') &&
    !is(column, PREMIUM, EMPLOYERS) &&
    wages.some((wage) => arePremiumsOfBoth(valuesIn(column), valuesIn(wage)));
  const found = amounts.filter(isOfBoth);
  return found.length
    ? withTexts(
        payroll,
        texts.map((text, column) => (found.includes(column) ? 'sgk primi' : text)),
      )
    : payroll;
}

/** Nobody but staff gets a “net maaş” beside his name. */
const isOfSalaries = (texts: readonly string[]): boolean =>
  [PERSON, /^net maas/].every((name) => texts.some((text) => name.test(text)));

export function payrollIn(rows: readonly Row[]): Payroll | null {
  const isHeadings = (row: Row, at: number) => {
    const texts = textsOf(row, rows.slice(at + 1));
    const names = (pattern: RegExp) => texts.some((text) => pattern.test(text));
    const isPaid = names(EARNED) || names(NET_WAGE);
    const isWage =
      names(GROSS_WAGE) ||
      names(WAGE) ||
      (isPaid && (names(OF_EMPLOYER) || (names(STAFF) && names(COST)))) ||
      (names(EARNED) && names(NET_WAGE) && (isOfSalaries(texts) || rows.slice(0, at).flat().some(isTitle))) ||
      (names(PERSON) && names(EMPLOYERS_SHARES));
    // A lawyer's fees have their VAT, and a hairdresser's what was done for whom.
    const isFee = names(/\bkdv\b/) || names(OF_JOB);
    const isOfStaff = () =>
      names(STAFF) || rows.slice(0, at).flat().some(isTitle) || tellsEmployersCost(rows.slice(at + 1));
    const isInsured = names(/\bmaas/) && names(MAYBE_PREMIUM);
    return (
      isWage &&
      !isFee &&
      (isInsured || [OF_MONTH, PERSON, OF_EMPLOYER].some(names)) &&
      (texts.filter(Boolean).length > 2 || ((names(GROSS_WAGE) || names(NET_WAGE)) && isOfStaff()))
    );
  };
  // Groups may stand above the headings.
  const named = rows.slice(0, BOOK_IMPORT_DETECTION.maxScanRows).findIndex((row, at) => {
    const below = rows[at + 1] ?? [];
    return (
      isHeadings(row, at) && (!isHeadings(below, at + 1) || below.some((cell) => readNumber(cell).value))
    );
  });
  const headerRow = named < 0 ? headingsAbovePremiums(rows) : named;
  if (headerRow < 0) return null;
  const texts = withOwnTaxes(textsOf(rows[headerRow] ?? [], rows.slice(headerRow + 1)));
  const isWage = (text: string) => [GROSS_WAGE, WAGE, EARNED, NET_WAGE].some((one) => one.test(text));
  const told = toldBelow(rows, headerRow);
  const below = rows
    .slice(headerRow + 1)
    .filter(
      (row) =>
        !told.has(row) &&
        !row.some(namesTotal) &&
        texts.some(
          (text, column) =>
            (named < 0 || isWage(text) || EMPLOYERS_SHARES.test(text)) &&
            readNumber(row[column] ?? null).value,
        ),
    );
  const isCount = (text: string) =>
    WHEN.test(text) || OF_MONTH.test(text) || matchColumn(text, true) === 'documentNo';
  const amounts = texts.flatMap((text, column) =>
    text && !isCount(text) && holdsAmounts(below, column) ? [column] : [],
  );
  const people = [...texts.keys()].filter(
    (column) => PERSON.test(texts[column] ?? '') && !amounts.includes(column),
  );
  const titles = rows.slice(0, headerRow).flat();
  const isOfStaff =
    people.some((column) => STAFF.test(texts[column] ?? '')) ||
    [...texts, ...[...told.values()].flat().map(({ text }) => text)].some((text) => OF_STAFF.test(text)) ||
    (people.length > 0 && texts.some((text) => OF_EMPLOYER.test(text))) ||
    titles.some(isTitle) ||
    isOfSalaries(texts) ||
    (people.length > 0 &&
      texts.some((text) => NET_WAGE.test(text)) &&
      tellsEmployersCost(rows.slice(headerRow + 1))) ||
    isOfInsured(Array.from(rows[headerRow] ?? [], spelt)) ||
    (texts.some((text) => GROSS_WAGE.test(text)) && arePaidForMonth(below, texts.indexOf('gun')));
  const values = new Map<number, Kurus>();
  const called: Payroll = {
    headerRow,
    texts,
    below,
    amounts,
    people,
    isOfStaff,
    is: (column, ...names) => names.some((one) => one.test(texts[column] ?? '')),
    valuesIn(column) {
      const known = values.get(column) ?? below.map((row) => decimalToMinor(numberIn(row, column)));
      values.set(column, known);
      return known;
    },
  };
  if (!below.length) return null;
  const payroll = withPremiumsNamed(called);
  const names = provenNames(payroll);
  if (names) {
    const proven = payroll.texts.map((text, column) => names.get(column) ?? text);
    return {
      ...withTexts(payroll, proven),
      isOfStaff: true,
      people: people.length ? people : namesIn(payroll),
    };
  }
  if (named < 0) return null;
  const premium = premiumOfNet(payroll);
  if (premium !== null) {
    const proven = texts.with(premium, 'sgk');
    return {
      ...payroll,
      texts: proven,
      isOfStaff: true,
      people: people.length ? people : namesIn(payroll),
      is: (column, ...some) => some.some((one) => one.test(proven[column] ?? '')),
    };
  }
  return { ...payroll, isOfStaff: isOfStaff || (people.length > 0 && provesEmployer(payroll)) };
}

/** The premium that is a legal share of the wages beside it, though these are net ones; null where none is. */
function premiumOfNet({ amounts, below, is, valuesIn }: Payroll): number | null {
  const taxes = amounts.filter((column) => is(column, INCOME_TAX, OF_STAMP));
  // Beside a “maaş” alone its premium is likely enough, though a tax is missing; among others it may be a bonus.
  const isAlone = amounts.length === taxes.length + 2;
  const isOf = (premium: number, wage: number, beside: readonly number[]) =>
    below.some((_, row) => valuesIn(premium)[row]) &&
    below.every((_, row) => {
      const left = [wage, ...beside].reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0);
      const paid = valuesIn(premium)[row] ?? 0;
      const isLikely =
        isAlone && is(wage, /\bmaas/) && paid >= left * LEAST_OF_NET && paid <= left * MOST_OF_NET;
      return !paid || isLikely || grossOf(left, paid)?.areOfBoth === true;
    });
  const wages = amounts.filter((column) => is(column, EARNED, NET_WAGE, WAGE));
  const found = amounts.find(
    (premium) =>
      is(premium, MAYBE_PREMIUM) &&
      wages.some((wage) => wage !== premium && [[], taxes].some((beside) => isOf(premium, wage, beside))),
  );
  return found ?? null;
}

/** Columns of names whose headings say so in other words; else each worker has a name of his own, and a month has none. */
function namesIn({ texts, below, amounts }: Payroll): readonly number[] {
  const cellsIn = (column: number) => below.map((row) => cellText(row[column]));
  const columns = [...texts.keys()].filter((column) => {
    const text = texts[column] ?? '';
    const isOther = !text || amounts.includes(column) || OF_MONTH.test(text);
    return (
      !isOther &&
      (matchColumn(text, true) ?? 'counterparty') === 'counterparty' &&
      cellsIn(column).every((cell) => /^\P{N}*\p{L}{2}\P{N}*$/u.test(cell))
    );
  });
  const named = columns.filter((column) => /\b(?:adi?|soyadi?|isim|ismi)\b/.test(texts[column] ?? ''));
  const isEach = (column: number) => new Set(cellsIn(column)).size === below.length;
  return named.length ? named : columns.filter(isEach).slice(0, 1);
}

export const isPayroll = (rows: readonly Row[]): boolean => payrollIn(rows)?.isOfStaff === true;

/** Whether a total exceeds each gross wage by just what an employer pays for it. */
export function provesEmployer({ amounts, is, valuesIn }: Payroll): boolean {
  const rates = [...WHOLE_PREMIUMS, ...LOWERED_PREMIUMS].map((rate) => 1 + rate + UNEMPLOYMENT);
  const wages = amounts.filter((column) => is(column, GROSS_WAGE, EARNED));
  return amounts.some(
    (total) =>
      is(total, COST, TOTAL) &&
      wages.some((gross) =>
        valuesIn(total).every((value, row) => isPartOf(value, valuesIn(gross)[row] ?? 0, rates)),
      ),
  );
}

/** Whether "Gün" is for how many days a wage was paid; of fees and daily costs it is the day of the month. */
export function areDaysWorked({ texts, people, isOfStaff }: Payroll, days: number): boolean {
  const names = (...patterns: RegExp[]) => texts.some((text) => patterns.some((one) => one.test(text)));
  if (names(OF_MONTH)) return true;
  return people.some((column) => column < days)
    ? isOfStaff || names(GROSS_WAGE, NET_WAGE, /\bmaas/)
    : people.length > 0 && names(OF_EMPLOYER);
}

/** Where no worker is named, a month's row may have other costs, too, and what was sold. */
export const isAmongOthers = ({ people, is }: Payroll, columns: readonly number[]): boolean =>
  !people.length &&
  !columns.every((column) => is(column, ...OF_WAGE, GROSS_WAGE, EARNED, NET_WAGE, PREMIUM, EMPLOYERS, COST));

/** What some columns come to in each row. */
export const sumsOf = (
  { below, valuesIn }: Pick<Payroll, 'below' | 'valuesIn'>,
  columns: readonly number[],
): Kurus => below.map((_, row) => columns.reduce((sum, column) => sum + (valuesIn(column)[row] ?? 0), 0));

export const areSame = (some: Kurus, others: Kurus): boolean =>
  some.every((value, row) => value === others[row]);
