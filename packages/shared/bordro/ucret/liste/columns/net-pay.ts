// What a staff list pays out: net wages, and what is left of them.
import type { Row } from '../../../../sheets/sheet.ts';
import { namesExtra } from './extras.ts';
import { minorIn } from './table.ts';
import { HELD_BACK, mayBeNetOf } from './withheld.ts';

const NET =
  /^((odenecek |toplam )?net|(ele|eline) gecen|odenecek|banka (odeme|odenen|odenecek))( (ucret|maas|odenen|odenecek|odeme|kazanc|tutar|toplam|hak edilen|istihkak|net|ele gecen))*$/;
const PAID_OUT = /^(kalan|bakiye|banka|elden|odenen)( (kalan|odenecek|odenen|odeme|tutar|ucret|maas))*$/;

/**
 * Which column shows that wages are net ones: what is paid out and what is held back come to all of them, with nothing
 * for taxes and premiums.
 */
export function provesNetWages(headings: readonly string[], people: readonly Row[], wage: number): number {
  const columnsOf = (names: readonly RegExp[]) =>
    headings.flatMap((heading, at) => (at !== wage && names.some((name) => name.test(heading)) ? at : []));
  const paidOut = columnsOf([NET, PAID_OUT]);
  const heldBack = columnsOf([HELD_BACK]);
  // Other deductions may be taxes, unless somebody is paid more than they leave of a gross wage.
  const others = columnsOf([/^(diger )?(ceza|kesinti|kesintiler|borc|pay)$/]);
  const isUntaxed = people.some((row) => {
    const [whole, rest] = [minorIn(row[wage]), minorIn(row[paidOut[0] ?? -1])];
    return rest > 0 && rest < whole && !mayBeNetOf(rest, whole);
  });
  const parts = [...paidOut, ...heldBack, ...(isUntaxed ? others : [])];
  // Allowances may have come to the wage before.
  const wholes = [wage, ...columnsOf([/^(genel )?toplam( tutar| odeme| alacak)?$/])];
  const restOf = (row: Row, whole: number) =>
    parts.reduce((rest, at) => rest - (minorIn(row[at]) || 0), minorIn(row[whole]) || 0);
  const paid = people.filter((row) => minorIn(row[wage]) > 0);
  const isPaidOut = (whole: number) => paid.every((row) => Math.abs(restOf(row, whole)) <= 100);
  // Or they come to it only now: "Maaş, Mesai, Avans, Ödenecek".
  const extras = headings.flatMap((heading, at) => (namesExtra(heading) && !parts.includes(at) ? at : []));
  const onTop = (row: Row) => extras.reduce((sum, at) => sum + (minorIn(row[at]) || 0), 0);
  const isPaidWithExtras = () => paid.every((row) => Math.abs(restOf(row, wage) + onTop(row)) <= 100);
  return paid.length && (wholes.some(isPaidOut) || isPaidWithExtras()) ? (paidOut[0] ?? -1) : -1;
}

export const namesNet = (heading: string): boolean => NET.test(heading);

export const namesPaidOut = (heading: string): boolean => NET.test(heading) || PAID_OUT.test(heading);

export const netColumns = (headings: readonly string[]): number[] =>
  headings.flatMap((heading, column) => (namesNet(heading) ? column : []));
