// Who keeps a table of his staff by hand calls the premiums "Sigorta" and the wage as he pays it: "Eline Geçen", "Haftalık". That each
// row has the legal share of its own wage tells it from any other insurance.
import { decimalToMinor } from '../../../../money/minor.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { numberIn } from '../headings/cells.ts';
import { grossOf } from './premium-rates.ts';
import { INCOME_TAX, NET_WAGE, OF_EMPLOYER, OF_STAMP, PERSON, WAGE } from './words.ts';

const INSURANCE = /^sigorta(?:si|lar)?(?: (?:prim|gider|odeme|tutar|pay)\w*)?$/;
const NET = 'net ucret';
const PREMIUMS = 'sgk primi';

/** Folded headings with the names that a payroll gives these columns, where the rows below prove it. */
export function withInsuranceNamed(texts: readonly string[], below: readonly Row[]): readonly string[] {
  const premiums = texts.findIndex((text) => INSURANCE.test(text));
  const has = (...names: readonly RegExp[]) => texts.some((text) => names.some((one) => one.test(text)));
  if (premiums < 0 || has(OF_EMPLOYER) || !has(PERSON)) return texts;
  const taxes = [...texts.keys()].filter((at) =>
    [INCOME_TAX, OF_STAMP].some((tax) => tax.test(texts[at] ?? '')),
  );
  const minorIn = (row: Row, column: number) => decimalToMinor(numberIn(row, column));
  const isWage = (wage: number) => {
    const workers = below.filter((row) => minorIn(row, wage) > 0 && minorIn(row, premiums) > 0);
    return (
      workers.length > 0 &&
      workers.every((row) => {
        const left = [wage, ...taxes].reduce((sum, column) => sum + minorIn(row, column), 0);
        return grossOf(left, minorIn(row, premiums))?.areOfBoth === true;
      })
    );
  };
  const wage = [...texts.keys()].find((at) => at !== premiums && !taxes.includes(at) && isWage(at));
  if (wage === undefined) return texts;
  const isCalledSo = [NET_WAGE, WAGE].some((name) => name.test(texts[wage] ?? ''));
  return texts.map((text, at) => {
    if (at === premiums) return PREMIUMS;
    return at === wage && !isCalledSo ? NET : text;
  });
}
