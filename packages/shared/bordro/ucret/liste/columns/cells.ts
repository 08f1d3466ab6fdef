// Single cells of a staff list. One that can't be read leaves its row out; it never becomes an amount.
import { wageMinor } from '../../../../contracts/bordro/inputs.ts';
import { defined } from '../../../../money/defined.ts';
import { toMinor } from '../../../../money/minor.ts';
import { isTicked, normalizeImportText, readNumber } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { normalizeForSearch } from '../../../../text/folding.ts';
import type { TreasuryKind } from '../../../kinds.ts';
import { POINTS_KEY } from '../../../tesvik/incentives.ts';

export class UnreadableCell extends Error {}

function refuse(what: string, cell: Cell): never {
  throw new UnreadableCell(`${what} okunamadı (“${cellText(cell)}”)`);
}

export function moneyOf(cell: Cell, what: string): number | null {
  const { value, error } = readNumber(cell);
  if (!value) return error ? refuse(what, cell) : null;
  return wageMinor.safeParse(Number(toMinor(value))).data ?? refuse(what, cell);
}

export function countOf(cell: Cell, what: string, least: number, most: number): number | null {
  const { value, error } = readNumber(cell);
  if (!value && !error) return null;
  return value?.isInteger() && value.gte(least) && value.lte(most) ? value.toNumber() : refuse(what, cell);
}

const NO = ['yok', 'hayir', 'h', 'false', 'yanlis', 'degil', '0'];
const YES = ['evet', 'e', 'x', 'var', 'true', 'dogru', '1'];

export const saysNo = (cell: Cell): boolean =>
  NO.includes(normalizeImportText(cell)) ||
  cellText(cell) === '-' ||
  readNumber(cell).value?.isZero() === true;
export const saysYes = (cell: Cell): boolean => YES.includes(normalizeImportText(cell)) || isTicked(cell);

export const folded = (cell: Cell) => normalizeForSearch(cellText(cell));

/** "05510" or "6111": the law's number in the premium declaration. */
export const lawOf = (cell: Cell): string | null =>
  /^(0\d{4}|[1-9]\d{3,4})\b/.exec(cellText(cell))?.[0].padStart(5, '0') ?? null;

export function treasuryOf(cell: Cell): TreasuryKind {
  const text = folded(cell);
  if (text.includes('imalat')) return 'imalat';
  if (saysNo(cell) || /\byok$/.test(text)) return 'yok';
  // "05510" is the law's number in the premium declaration.
  const isGeneral = !text || text.includes('genel') || lawOf(cell) === POINTS_KEY || saysYes(cell);
  return isGeneral ? 'genel' : refuse('Hazine indirimi', cell);
}

/** From which loss of working capacity somebody is disabled in the first, the second and the third degree. */
const DISABLED_FROM = defined(
  [80, 60, 40],
  'GVK md. 31: çalışma gücünün en az yüzde 80, 60 ve 40’ını kaybeden birinci, ikinci ve üçüncü derece engellidir.',
  '2003-04-09',
);

/** "%45", also as a workbook keeps it. */
export function degreeOfShare(cell: Cell): number {
  const { value, error } = readNumber(typeof cell === 'string' ? cell.replace('%', '') : cell);
  if (error) return refuse('Engellilik oranı', cell);
  const share = value?.toNumber() ?? 0;
  return DISABLED_FROM.value.findIndex((least) => (share <= 1 ? share * 100 : share) >= least) + 1;
}

const ROMAN = ['i', 'ii', 'iii'];

/** "Evet", but not the first degree's "1". */
export const leavesDegreeOpen = (cell: Cell): boolean => saysYes(cell) && cellText(cell) !== '1';

/** "2", "2. derece" and "II", or the share: "%45". */
export function disabilityOf(cell: Cell): number {
  if (saysNo(cell) || leavesDegreeOpen(cell) || /^(engelsiz|.*\b(yok|degil))$/.test(folded(cell))) return 0;
  const text = folded(cell).replace(/\.? ?derece$/, '');
  const degree = ROMAN.indexOf(text) + 1;
  const { value } = readNumber(text.replace('%', ''));
  const isShare = text.includes('%') || value?.gt(ROMAN.length) || value?.lt(1);
  if (isShare) return degreeOfShare(cell);
  return degree || (countOf(/^[1-3]$/.test(text) ? text : cell, 'engellilik derecesi', 0, 3) ?? 0);
}

/** Whatever the heading. */
export function saysDisabled(cell: Cell): boolean {
  const text = typeof cell === 'string' && /eng|sak/i.test(cell) ? folded(cell) : '';
  return /\b(engelli|sakat)\b/.test(text) && !/\b(degil|yok)\b/.test(text);
}

/** "Engelli %45" or "2. derece engelli", in whichever column. */
export function remarkedDegree(row: Row): number {
  for (const cell of row) {
    if (!saysDisabled(cell)) continue;
    const [, share, degree] = /% ?(\d{2,3})\b|\b([1-3]|i{1,3})\.? ?derece/.exec(folded(cell)) ?? [];
    if (share ?? degree) return share ? degreeOfShare(share) : disabilityOf(degree ?? '');
  }
  return 0;
}
