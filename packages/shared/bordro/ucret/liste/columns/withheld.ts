// What a staff list withholds for the social insurance: columns that prove themselves by the premiums' rates.
import { defined } from '../../../../money/defined.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { type Amount, minorIn, type StaffTable, sumOf } from './table.ts';

/** By them a list's columns are recognised; what is withheld is calculated with the ledger's rates. */
const WITHHELD = defined(
  { sgk: 0.14, unemployment: 0.01, pensioner: 0.075 },
  '5510 md. 81 ve geçici md. 14, 4447 md. 49: çalışanın sigorta ve işsizlik primi payları.',
  '2008-10-01',
);

/** "İşçi primi", "SGK işçi payı", "İşsizlik"; not the employer's. */
const PREMIUM =
  /^(?!.*\b(isveren|matrah|gun|kumulatif|ikramiye|tesvik|toplam|devreden|gelir|damga)\b).*\b(issizlik|sgk|sgdp|isci)( isci)?( prim| pay)?$/;
const DISABILITY = /^(gelir vergi )?engellilik indirim( tutar)?$/;

export const namesDisabilityDiscount = (heading: string): boolean => DISABILITY.test(heading);

const PREMIUM_BASE = /^(?!devreden\b)(.*\b(sgk|sigorta|prim) matrah|prime esas kazanc|s?pek)$/;
export const namesPremiumBase = (heading: string): boolean =>
  PREMIUM_BASE.test(heading) && !/\bkumulatif\b/.test(heading);
export const namesPremium = (heading: string): boolean => PREMIUM.test(heading) || heading === 'prim';
const UNEMPLOYMENT = /^(?!.*\b(isveren|matrah)\b).*\bissizlik\b/;
export const namesUnemployment = (heading: string): boolean =>
  PREMIUM.test(heading) && UNEMPLOYMENT.test(heading);
const SOCIAL_PREMIUM = /^(?!.*\b(isveren|matrah|gun|issizlik|toplam)\b).*\b(sgk|sgdp|sigorta|isci|prim)\b/;

export const baseOfPremium = (premium: number): number => Math.round(premium / WITHHELD.value.sgk);

/** Whether an employee's social premium was taken of this pay; above the ceiling it is less. */
export const isPremiumOf = (premium: number, pay: number): boolean =>
  premium > 0 &&
  [WITHHELD.value.sgk, WITHHELD.value.pensioner].some((rate) => Math.abs(pay * rate - premium) <= 1);

export const TAX = /^(odenecek |kesilen )?gelir vergi( (odenecek|kesilen|kesinti|pay|tutar))*$/;
export const STAMP = /^(odenecek |kesilen )?damga vergi( (odenecek|kesilen|kesinti|pay|tutar))*$/;
/** Kept back from the net pay. */
export const HELD_BACK =
  /^((maas|ucret|is|personel) )?(avans|icra|nafaka|haciz)( icra| nafaka| haciz| kesinti| pay| tutar)*$|\bbes\b|^bireysel emeklilik\b/;

/** What a list may write with a minus, as it is deducted. */
export const namesDeduction = (heading: string): boolean =>
  [PREMIUM, UNEMPLOYMENT, DISABILITY, TAX, STAMP, HELD_BACK, /^prim$/].some((name) => name.test(heading));

const TAX_BASE = /^(gelir )?(vergi )?matrah$/;

/** From a pensioner the support premium is withheld, and nothing for unemployment. */
export function paysAsPensioner(headings: readonly string[], row: Row): boolean {
  const amounts = headings.map((_, column) => minorIn(row[column]));
  const under = (name: RegExp) => amounts.filter((_, column) => name.test(headings[column] ?? ''));
  const { sgk, unemployment, pensioner } = WITHHELD.value;
  const isShare = (part: number, rate: number) =>
    part > 0 && amounts.some((whole) => Math.abs(whole * rate - part) <= 1);
  const forUnemployment = under(UNEMPLOYMENT);
  // "SGK + İşsizlik" holds the support premium, too.
  if (forUnemployment.some((amount) => amount !== 0))
    return forUnemployment.some(
      (both) =>
        isShare(both, pensioner) &&
        ![unemployment, sgk, sgk + unemployment].some((rate) => isShare(both, rate)),
    );
  // Without a column for unemployment "Prim" may be a bonus.
  const premiums = under(forUnemployment.length ? SOCIAL_PREMIUM : PREMIUM);
  return (
    premiums.some(
      (premium) =>
        isShare(premium, pensioner) && ![sgk, sgk + unemployment].some((rate) => isShare(premium, rate)),
    ) ||
    // The tax base shows it, too.
    under(TAX_BASE).some((base) => isShare(base, 1 - pensioner) && !isShare(base, 1 - sgk - unemployment))
  );
}

/** What follows from the gross at a known rate: premiums, and the base from which they are taken. */
export function premiumsOf(
  table: StaffTable,
  bonuses: readonly number[],
): { amount: Amount; rate: Amount }[] {
  const ofSocial = rateOf(table, WITHHELD.value.sgk);
  return table.headings.flatMap((heading, column) => {
    const isBase = PREMIUM_BASE.test(heading);
    if (bonuses.includes(column) || !(isBase || SOCIAL_PREMIUM.test(heading))) return [];
    return [{ amount: table.amounts(column), rate: isBase ? () => 1 : ofSocial }];
  });
}

/** At least the support premium lies between them. */
export const mayBeNetOf = (net: number, gross: number): boolean =>
  net > 0 && net <= gross * (1 - WITHHELD.value.pensioner) + 1;

const rateOf =
  ({ staff }: StaffTable, rate: number): Amount =>
  (place) =>
    staff[place]?.pensioner ? WITHHELD.value.pensioner : rate;

/** Whether "Prim" beside the gross is a premium, and no bonus. `bases` are what it may have been taken of. */
export function isWithheld(table: StaffTable, column: number, bases: readonly Amount[]): boolean {
  const { headings, staff } = table;
  const { sgk, unemployment } = WITHHELD.value;
  const premium = table.amounts(column);
  const ofUnemployment = headings.findIndex((heading) => /^issizlik( isci)?( prim| pay)?$/.test(heading));
  if (ofUnemployment >= 0) {
    const other = table.amounts(ofUnemployment);
    const ratio = sgk / unemployment;
    const due: Amount = (place) => (staff[place]?.pensioner ? premium(place) : other(place) * ratio);
    const tells = (place: number) => other(place) > 0;
    if (table.agree(premium, due, tells, () => ratio)) return true;
  }
  // Both premiums may stand in one column, where others tell of what is withheld, too.
  const areBoth =
    ofUnemployment < 0 && headings.some((heading) => /^(net|kesinti|(gelir|damga) vergi)\b/.test(heading));
  const largest = Math.max(...staff.map((_, place) => premium(place) || 0));
  const rates = [sgk, ...(areBoth ? [sgk + unemployment] : [])];
  // "İşsz. Primi"
  if (headings[column] !== 'prim') rates.push(unemployment);
  return rates.some((rate) =>
    bases.some((base) => {
      const own = rateOf(table, rate);
      const due: Amount = (place) => Math.round(base(place) * own(place));
      // Above the ceiling everybody's is the same.
      const isCapped = (place: number) => premium(place) === largest && due(place) > largest + 1;
      const hasCapped = staff.some((_, place) => isCapped(place));
      return table.agree(
        premium,
        (place) => (isCapped(place) ? largest : due(place)),
        (place) => premium(place) > 0 && !isCapped(place) && !(hasCapped && premium(place) === largest),
      );
    }),
  );
}

/** What stands between somebody's gross pay and his tax base: as the list has it, and at the rates. */
export function deductionsOf(table: StaffTable, gross: Amount, bonuses: readonly number[]): Amount[] {
  const { headings, staff } = table;
  // Under "SGDP" may stand a yes or no.
  const filled = table.filled();
  const under = (isNamed: (heading: string, column: number) => boolean) =>
    sumOf(
      filled.flatMap((column) => (isNamed(headings[column] ?? '', column) ? [table.amounts(column)] : [])),
    );
  const listed = under(
    (heading, column) => PREMIUM.test(heading) || (heading === 'prim' && !bonuses.includes(column)),
  );
  const discount = under(namesDisabilityDiscount);
  const rate = rateOf(table, WITHHELD.value.sgk);
  const atRates: Amount = (place) =>
    Math.round(gross(place) * rate(place)) +
    (staff[place]?.pensioner ? 0 : Math.round(gross(place) * WITHHELD.value.unemployment));
  return [listed, atRates].map((premiums) => sumOf([premiums, discount]));
}
