/*
 * Picks the amounts of a trial balance that go into the digit analysis. leavesOf first drops the
 * accounts that have accounts below them, then valuesOf turns the rest into amounts, taken from
 * turnovers or from balances. benfordInputs chooses between the two and says in the note which it
 * took. All three are generators that pass on the steps of forEachInSteps, so they have to be
 * driven to the end for a result.
 */
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { BENFORD_MIN_SAMPLE } from '#shared/uyum/benford.ts';
import type { BenfordValue } from './benford.ts';

type Line = Required<ParsedMizanLine>;
type Basis = 'toplam' | 'bakiye';

const AMOUNTS = {
  toplam: [
    ['debitTotal', 'borç toplamı'],
    ['creditTotal', 'alacak toplamı'],
  ],
  bakiye: [
    ['debitBalance', 'borç bakiyesi'],
    ['creditBalance', 'alacak bakiyesi'],
  ],
} as const;

const MAIN_CODE_LENGTH = 3;

/** Every code names its own parents, so no two lines are compared. */
function* leavesOf(lines: readonly Line[]): Steps<Line[]> {
  const parents = new Set<string>();
  yield* forEachInSteps(lines, (line) => {
    const code = line.accountCode.trim();
    // Cutting at each separator makes 120.01.003 name 120 and 120.01. In the same way 120.10 names
    // 120 but not 120.1.
    for (const { index } of code.matchAll(/[^\p{L}\d]/gu)) parents.add(code.slice(0, index));
    // Codes without separators are covered by their first characters: 12001 names 1, 12 and 120.
    // The length check keeps a short code from naming itself.
    for (let length = 1; length <= MAIN_CODE_LENGTH && length < code.length; length++)
      parents.add(code.slice(0, length));
  });
  // Needs the finished set, since a parent may stand before its children.
  return lines.filter(({ accountCode }) => !parents.has(accountCode.trim()));
}

function* valuesOf(lines: readonly Line[], basis: Basis): Steps<BenfordValue[]> {
  const values: BenfordValue[] = [];
  yield* forEachInSteps(lines, (line) => {
    const [[first], [second]] = AMOUNTS[basis];
    // An account that was closed has one amount on both sides; counted twice it would weigh its digit double.
    const isOne = line[first].equals(line[second]);
    for (const [field, name] of AMOUNTS[basis].slice(0, isOne ? 1 : 2))
      if (!line[field].isZero())
        values.push({
          id: line.id,
          label: `${line.accountCode.trim()} ${line.accountName.trim()} · ${name}`,
          amount: line[field],
        });
  });
  return values;
}

/** Any other request than the two bases takes the turnovers, if there are enough of them. */
export function* benfordInputs(
  lines: readonly Line[],
  requested: string,
): Steps<{ basis: Basis; values: BenfordValue[]; note: string }> {
  const leaves = yield* leavesOf(lines);
  const dropped = lines.length - leaves.length;
  const parentNote = dropped
    ? ` Alt hesabı bulunan ${dropped} üst hesap satırı çift sayımı önlemek için dışarıda bırakıldı.`
    : '';
  const sample = (basis: Basis, values: BenfordValue[], note: string) => ({
    basis,
    values,
    note: note + parentNote,
  });
  if (requested === 'bakiye')
    return sample('bakiye', yield* valuesOf(leaves, 'bakiye'), 'Borç ve alacak bakiyeleri kullanıldı.');
  const totals = yield* valuesOf(leaves, 'toplam');
  if (requested === 'toplam')
    return sample('toplam', totals, 'Borç ve alacak hareket toplamları kullanıldı.');
  // Turnovers that are too few give way to the balances, even if those turn out too few as well;
  // analyzeBenford then reports the shortage.
  return totals.length >= BENFORD_MIN_SAMPLE.value
    ? sample(
        'toplam',
        totals,
        `Hareket toplamları yeterli sayıda (${totals.length}) olduğu için borç ve alacak hareket toplamları kullanıldı.`,
      )
    : sample(
        'bakiye',
        yield* valuesOf(leaves, 'bakiye'),
        `Hareket toplamları yetersiz (${totals.length} tutar) olduğu için borç ve alacak bakiyeleri kullanıldı.`,
      );
}
