// What a bill's total says of its cost: all of it but the VAT, what the law calls no cost, and what its payer withheld.
import { D, HUNDRED } from '../../../../money/decimal.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { TOLERATED_MINOR } from '../../../../sheets/list-total.ts';
import { ROUNDED_MINOR, vatRatesOn } from '../../../../sheets/vat-rates.ts';
import { SALES_KINDS } from '../../entries.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import {
  type Bill,
  billTaxes,
  callersTaxWithin,
  guestsTaxWithin,
  isOfEnergy,
  isOfPhone,
} from './bill-taxes.ts';

/** In kuruş, as its list has them. */
export interface BillFigures {
  amountMinor: number;
  vatMinor: number;
  /** None where the list has no total. */
  totalMinor: number | null;
  /** What its columns say was withheld, and what others of them say is in the total and no cost. */
  withheldMinor: readonly number[];
  passedOnMinor: number;
  /** Whether the amount is called what VAT is due of. */
  isBase: boolean;
  /** Where only the rate of its VAT stands there, by which that was worked out. */
  rate?: number | undefined;
  /** Where nothing stands there of its VAT. */
  isVatUntold?: boolean;
}

export interface Billed {
  /** What it cost or brought, without VAT. */
  amountMinor: number;
  /** What of its total nobody can say; below zero what it lacks. */
  openMinor: number;
}

/** Per cent of a farmer's goods, an author's work and a home's rent that are withheld (GVK md. 94), and of VAT (KDVK md. 9). */
const WITHHELD_OF_UNTAXED = [1, 2, 4, 17, 20];
const WITHHELD_OF_VAT = [20, 30, 40, 50, 70, 90, 100];
/** Per cent: of energy's VAT base, its consumption tax is no more; a phone's tax is a tenth of its own. */
const [ENERGYS_TAX, CALLERS_TAX, HIGHEST_VAT] = [5, 10, 20];

/** A bill is rounded to whole liras at most. */
export const isRounding = (minor: number): boolean => Math.abs(minor) < TOLERATED_MINOR;

const isNear = (one: number, other: number) => Math.abs(one - other) <= ROUNDED_MINOR;
const isShareOf = (part: number, whole: number, shares: readonly number[]) =>
  shares.some((share) => isNear((whole * share) / 100, part));

/** VAT is rounded, and so is what it says of its base. */
export const isTaxedBase = (base: number, vat: number, day: string | null): boolean =>
  vat > 0 &&
  vatRatesOn(day).some((rate) => isNear((base * rate) / 100, vat) || isRounding((vat * 100) / rate - base));

/** Energy's tax is in the VAT's base (KDVK md. 24/b): no other bill has a little more VAT than the highest rate gives. */
function withEnergysTax(amount: number, vat: number): number {
  const base = Math.round((vat * 100) / HIGHEST_VAT);
  const most = amount * (1 + ENERGYS_TAX / 100);
  return base > amount + TOLERATED_MINOR && base <= most + TOLERATED_MINOR ? base : amount;
}

/** A phone's tax isn't in the VAT's base, but may be in an amount that is no more than the total less its VAT. */
function withoutCallersTax(amount: number, vat: number, text: string): number {
  const base = Math.round((vat * 100) / HIGHEST_VAT);
  return vat > 0 && isNear(base * (1 + CALLERS_TAX / 100), amount) && isOfPhone(text) ? base : amount;
}

function billed(
  { amountMinor, vatMinor, totalMinor, withheldMinor, passedOnMinor, isBase }: BillFigures,
  bill: Bill,
): Billed {
  const isSale = SALES_KINDS.includes(bill.kind);
  const text = normalizeImportText(bill.named);
  const as = (minor: number, openMinor = 0): Billed => ({ amountMinor: minor, openMinor });
  const rest = totalMinor === null ? 0 : totalMinor - vatMinor - amountMinor;
  const withheld = withheldMinor.reduce((sum, one) => sum + one, 0);
  const isTold = [0, withheld, ...withheldMinor].some((kept) =>
    [0, passedOnMinor].some((more) => isRounding(rest + kept - more)),
  );
  if (isTold && isSale) return as(amountMinor);
  if (isTold) {
    const amount = withoutCallersTax(amountMinor, vatMinor, text);
    return as(totalMinor === null ? withEnergysTax(amount, vatMinor) : amount);
  }
  const whole = amountMinor + rest;
  // The VAT proves of which of both it is.
  const isOfAmount = isTaxedBase(amountMinor, vatMinor, bill.day);
  if (!isOfAmount && isTaxedBase(whole, vatMinor, bill.day)) return as(whole);
  if (rest > 0) {
    const tax = isSale
      ? guestsTaxWithin(rest, amountMinor, bill)
      : callersTaxWithin(rest, { amountMinor, vatMinor }, text);
    const more = rest - tax - (tax ? 0 : passedOnMinor);
    if (isRounding(more)) return as(amountMinor);
    return isSale ? as(amountMinor, more) : as(amountMinor + more);
  }
  const isWithheld = vatMinor
    ? isShareOf(-rest, vatMinor, WITHHELD_OF_VAT)
    : isShareOf(-rest, amountMinor, WITHHELD_OF_UNTAXED);
  if (isWithheld) return as(amountMinor);
  // Nobody's own sale is less without a proof.
  return isOfAmount || whole <= 0 || (isSale && isBase) ? as(amountMinor, rest) : as(whole);
}

/** What came back has a minus, or its list prints it without. */
function billedOf(figures: BillFigures, bill: Bill): Billed {
  const sign = figures.amountMinor < 0 ? -1 : 1;
  const { amountMinor, openMinor } = billed(
    {
      ...figures,
      amountMinor: Math.abs(figures.amountMinor),
      vatMinor: figures.vatMinor * sign,
      totalMinor: figures.totalMinor && Math.abs(figures.totalMinor),
      withheldMinor: figures.withheldMinor.map(Math.abs),
      passedOnMinor: Math.abs(figures.passedOnMinor),
    },
    bill,
  );
  return { amountMinor: amountMinor * sign, openMinor };
}

/** Of a bill that tells its VAT by a rate alone, and comes to less or has energy's tax in it, only the total tells its base. */
function baseByRate({ amountMinor, vatMinor, totalMinor, rate }: BillFigures, bill: Bill): number | null {
  if (!rate || totalMinor === null) return null;
  const [amount, total] = [Math.abs(amountMinor), Math.abs(totalMinor)];
  const base = Math.round(total / (1 + rate));
  const isWithheld = isShareOf(amount + Math.abs(vatMinor) - total, Math.abs(vatMinor), WITHHELD_OF_VAT);
  const isLess = base < amount && !isWithheld;
  const isEnergys =
    base > amount && base <= amount * (1 + ENERGYS_TAX / 100) && isOfEnergy(normalizeImportText(bill.named));
  return (isLess || isEnergys) && !isRounding(base - amount) ? base * Math.sign(amountMinor) : null;
}

/** What a bill comes to beside its amount, where that is its VAT or what the law asks of such a bill. */
function taxesInTotal({ amountMinor, totalMinor }: BillFigures, bill: Bill): number | null {
  const taxes = (totalMinor ?? 0) - amountMinor;
  if (amountMinor <= 0 || taxes <= 0) return null;
  const isTold =
    isTaxedBase(amountMinor, taxes, bill.day) ||
    billTaxes(D(taxes).div(HUNDRED), D(amountMinor).div(HUNDRED), bill) !== null;
  return isTold ? taxes : null;
}

export type BilledAmounts = Pick<ImportedEntry, 'amountMinor' | 'vatMinor' | 'besides'> & {
  asListed?: ImportedEntry['asListed'] | undefined;
};

/** What a bill cost or brought, and its VAT: by its total, and by the law's shares where all of its taxes stand in one column. */
export function billedAmounts(figures: BillFigures, bill: Bill): BilledAmounts {
  const { amountMinor, vatMinor, totalMinor } = figures;
  const base = baseByRate(figures, bill);
  if (base !== null)
    return {
      amountMinor: base,
      vatMinor: Math.round(base * (figures.rate ?? 0)),
      asListed: { amountMinor, totalMinor: totalMinor ?? 0, openMinor: 0 },
    };
  const taxes = figures.isVatUntold ? taxesInTotal(figures, bill) : null;
  if (taxes !== null) return billedAmounts({ ...figures, vatMinor: taxes, isVatUntold: false }, bill);
  const billed = billedOf(figures, bill);
  const sumMinor = amountMinor + vatMinor;
  if (billed.amountMinor !== amountMinor)
    return {
      amountMinor: billed.amountMinor,
      vatMinor,
      asListed: { amountMinor, totalMinor: totalMinor ?? sumMinor, openMinor: 0 },
    };
  const parted = billTaxes(D(vatMinor).div(HUNDRED), D(amountMinor).div(HUNDRED), bill);
  if (!parted)
    return totalMinor === null || Math.abs(totalMinor) === Math.abs(sumMinor)
      ? { amountMinor, vatMinor }
      : { amountMinor, vatMinor, asListed: { amountMinor, totalMinor, openMinor: billed.openMinor } };
  const besides = {
    tax: parted.besides.tax,
    amountMinor: decimalToMinor(parted.besides.amount),
    vatMinor: decimalToMinor(parted.besides.vat),
  };
  // A telephone's tax is no cost (6802 md. 39), and a hotel hands on that of its guests.
  return besides.tax === 'iletisim' || SALES_KINDS.includes(bill.kind)
    ? { amountMinor, vatMinor: decimalToMinor(parted.vat), besides }
    : {
        amountMinor: amountMinor + besides.amountMinor,
        vatMinor: vatMinor - besides.amountMinor,
        besides,
        asListed: { amountMinor, totalMinor: totalMinor ?? sumMinor, openMinor: 0 },
      };
}
