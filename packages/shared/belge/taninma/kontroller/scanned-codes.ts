import { TEKDUZEN_ACCOUNTS, tekduzenAccount } from '../../../analiz/tablolar/chart/accounts.ts';
import type { ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { foldChars } from '../../../text/folding.ts';
import type { ReadingQuestion } from './question.ts';

const MAIN_LENGTH = 3;
/** More accounts out of order stand so in the list itself. */
const FEW = 0.1;
const MOST_NAMED = 5;

const mainOf = ({ accountCode }: ParsedMizanLine): number => Number(accountCode.slice(0, MAIN_LENGTH));

/** The fewest lines without which the accounts come in order. */
function outOfOrder(lines: readonly ParsedMizanLine[]): ParsedMizanLine[] {
  /** For each length the run that ends with the smallest account. */
  const ends: { line: ParsedMizanLine; at: number }[] = [];
  const chain: (number | null)[] = [];
  for (const [at, line] of lines.entries()) {
    const found = ends.findIndex((end) => mainOf(end.line) > mainOf(line));
    const place = found < 0 ? ends.length : found;
    chain.push(ends[place - 1]?.at ?? null);
    ends[place] = { line, at };
  }
  const ordered = new Set<number>();
  for (let at = ends.at(-1)?.at ?? null; at !== null; at = chain[at] ?? null) ordered.add(at);
  return lines.filter((_, at) => !ordered.has(at));
}

const plainName = (name: string): string => foldChars(name).replace(/[^a-z]/g, '');

/** The name is that of another account. */
function isMisnamed({ accountCode, accountName }: ParsedMizanLine): boolean {
  if (accountCode.length !== MAIN_LENGTH) return false;
  const name = plainName(accountName);
  const own = tekduzenAccount(accountCode);
  return (
    plainName(own?.name ?? '') !== name && TEKDUZEN_ACCOUNTS.some((other) => plainName(other.name) === name)
  );
}

/** A digit that a scan blurs moves an account elsewhere, and all sums still agree. */
export function scannedCodesQuestion(lines: readonly ParsedMizanLine[]): ReadingQuestion | null {
  const apart = outOfOrder(lines);
  const doubtful = new Set([
    ...(apart.length <= Math.max(1, lines.length * FEW) ? apart : []),
    ...lines.filter(isMisnamed),
  ]);
  if (!doubtful.size) return null;
  const named = [...doubtful].map(({ accountCode, accountName }) => `${accountCode} ${accountName}`.trim());
  return {
    key: 'kodlar',
    text: `Taramada hesap kodu yanlış okunmuş olabilir: ${named.slice(0, MOST_NAMED).join(', ')}${named.length > MOST_NAMED ? '…' : ''}. Kodu kâğıttakiyle karşılaştırın; yanlışsa önizlemede düzeltin.`,
    options: [{ value: named.join('|'), label: 'Karşılaştırdım, devam et' }],
  };
}
