import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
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
function leavesOf(lines: readonly Line[]): Line[] {
  const parents = new Set<string>();
  for (const line of lines) {
    const code = line.accountCode.trim();
    for (const { index } of code.matchAll(/[^\p{L}\d]/gu)) parents.add(code.slice(0, index));
    for (let length = 1; length <= MAIN_CODE_LENGTH && length < code.length; length++)
      parents.add(code.slice(0, length));
  }
  return lines.filter(({ accountCode }) => !parents.has(accountCode.trim()));
}

export const valuesOf = (lines: readonly Line[], basis: Basis): BenfordValue[] =>
  lines.flatMap((line) =>
    AMOUNTS[basis]
      .filter(([field]) => !line[field].isZero())
      .map(([field, name]) => ({
        id: line.id,
        label: `${line.accountCode.trim()} ${line.accountName.trim()} · ${name}`,
        amount: line[field],
      })),
  );

/** Any other request than the two bases takes the turnovers, if there are enough of them. */
export function benfordInputs(
  lines: readonly Line[],
  requested: string,
): { basis: Basis; values: BenfordValue[]; note: string } {
  const leaves = leavesOf(lines);
  const dropped = lines.length - leaves.length;
  const parentNote = dropped
    ? ` Alt hesabı bulunan ${dropped} üst hesap satırı çift sayımı önlemek için dışarıda bırakıldı.`
    : '';
  const sample = (basis: Basis, note: string, values = valuesOf(leaves, basis)) => ({
    basis,
    values,
    note: note + parentNote,
  });
  if (requested === 'toplam') return sample('toplam', 'Borç ve alacak hareket toplamları kullanıldı.');
  if (requested === 'bakiye') return sample('bakiye', 'Borç ve alacak bakiyeleri kullanıldı.');
  const totals = valuesOf(leaves, 'toplam');
  return totals.length >= BENFORD_MIN_SAMPLE.value
    ? sample(
        'toplam',
        `Hareket toplamları yeterli sayıda (${totals.length}) olduğu için borç ve alacak hareket toplamları kullanıldı.`,
        totals,
      )
    : sample(
        'bakiye',
        `Hareket toplamları yetersiz (${totals.length} tutar) olduğu için borç ve alacak bakiyeleri kullanıldı.`,
      );
}
