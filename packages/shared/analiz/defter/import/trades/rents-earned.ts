// Whoever lets a taxi's plate, a workshop or machines is paid once a month, as others pay their rent.
import type { Row } from '../../../../sheets/sheet.ts';
import { isOfBusinessPlace, letsProperty } from '../../landlords-costs.ts';
import { numberIn } from '../headings/cells.ts';
import { sumOf } from '../headings/relations.ts';

const RENT = /\bkira(?:si|lari)?(?: (?:bedel|tutar)i)?$/;
/** By his NACE code; he rents his own office. */
const LETS_THINGS = /^77/;
/** Whoever hires it drives the taxi, and has fares. */
const OF_PLATE = /^(?:(?:ticari )?taksi |ticari |dolmus |minibus )?(?:plaka|hat) kira/;
/** Earned besides, whatever one lives by. */
const BESIDE_RENT = /^(?:diger|ek|yan|baska) /;

interface Told {
  texts: readonly string[];
  below: readonly Row[];
  /** The columns that are known as income. */
  earned: readonly number[];
  /** Whether costs have a column “Gider”. */
  hasCosts: boolean;
  naceCode: string | null | undefined;
}

/** Whether a column holds rents by which a list's owner lives, and not what he pays. */
export function rentsEarnedReader({ texts, below, earned, hasCosts, naceCode }: Told) {
  const textOf = (column: number) => texts[column] ?? '';
  const ofTrade = earned.filter((one) => ![RENT, BESIDE_RENT].some((name) => name.test(textOf(one))));
  const isLetBy = (text: string, code: string) =>
    letsProperty(code) || (LETS_THINGS.test(code) && !isOfBusinessPlace(text));
  return (column: number): boolean => {
    const text = textOf(column);
    if (!RENT.test(text)) return false;
    // Without “Gider” beside it the plate's rent may stand among a driver's costs.
    if (OF_PLATE.test(text)) return !ofTrade.length && (hasCosts || earned.length > 0);
    // “Diğer gelir” alone has another beside it, unless a shop's till tells that elsewhere.
    if (!naceCode) return !ofTrade.length && earned.length > 0;
    return isLetBy(text, naceCode) && below.some((row) => numberIn(row, column).gt(sumOf(row, ofTrade)));
  };
}
