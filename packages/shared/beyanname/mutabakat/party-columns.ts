// Many lists name both parties of an invoice, and one of them is the company itself.

import { normalizeImportText as foldTurkish } from '../../sheets/list-cells.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';

const SELLER = /satici|gonder|tedarik|duzenleyen/;
const BUYER = /alici|musteri/;

const digitsOf = (text: string) => text.replace(/\D/g, '').replace(/^0+/, '');

/** Of the columns for the other party's number and name those that don't hold the company's own. */
export function partyColumns(
  row: Row,
  below: readonly Row[],
  columns: { karsiVkn: readonly number[]; karsiUnvan: readonly number[] },
  ownTaxNo: string | null,
): { karsiVkn: number | null; karsiUnvan: number | null } {
  const own = digitsOf(ownTaxNo ?? '');
  const valuesIn = (column: number) =>
    new Set(below.map((cells) => cellText(cells[column]).trim()).filter(Boolean));
  const othersOf = (candidates: readonly number[]): readonly number[] => {
    if (candidates.length < 2) return candidates;
    const foreign = candidates.filter((column) => {
      const [first = '', another] = valuesIn(column);
      return another !== undefined || !own || digitsOf(first) !== own;
    });
    const varying = foreign.filter((column) => valuesIn(column).size > 1);
    return varying.length ? varying : foreign.length ? foreign : candidates;
  };
  const sideOf = (column: number) => [SELLER, BUYER].find((side) => side.test(foldTurkish(row[column])));
  const [karsiVkn = null] = othersOf(columns.karsiVkn);
  const side = karsiVkn === null ? undefined : sideOf(karsiVkn);
  const ofSide = columns.karsiUnvan.filter((column) => side && sideOf(column) === side);
  const [karsiUnvan = null] = ofSide.length ? ofSide : othersOf(columns.karsiUnvan);
  return { karsiVkn, karsiUnvan };
}
