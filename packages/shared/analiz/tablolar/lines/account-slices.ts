import { toMoney, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure, STATUS_RANK } from '../../../money/figure.ts';
import { type SourceRef, src } from '../../../money/source-ref.ts';
import { formatInteger } from '../../../text/display.ts';
import { compareText } from '../../../text/folding.ts';
import { extractMainAccountCode } from '../../accounts/account-code.ts';
import { tekduzenAccount } from '../chart/accounts.ts';
import { isDeduction } from '../chart/normal-side.ts';
import { stripCode } from './source-refs.ts';
import { sumOf } from './sums.ts';

const UNKNOWN_ACCOUNT = 'Tanımsız hesap';

/** What one main account contributes to figures. */
export interface AccountSlice {
  code: string;
  label: string;
  deduction: boolean;
  figure: Figure;
}

/** The trial-balance sources of the figures by main account, in the order of their codes. */
export function accountSlices(figures: readonly Figure[]): Map<string, AccountSlice> {
  const sources = figures.flatMap((part) => part.sources).filter(({ kind }) => kind === 'mizan');
  const byAccount = Map.groupBy(sources, ({ id }) => extractMainAccountCode(id) ?? id.trim());
  const codes = [...byAccount.keys()].sort(compareText);
  return new Map(codes.map((code) => [code, sliceOf(code, byAccount.get(code) ?? [])]));
}

function sliceOf(code: string, sources: readonly SourceRef[]): AccountSlice {
  const entry = tekduzenAccount(code);
  const label = entry?.name ?? nameOf(code, sources);
  const amount = toMoney(sumOf(sources, (source) => source.amount ?? ZERO));
  return {
    code,
    label,
    deduction: entry?.deduction ?? isDeduction(label),
    figure: figure(amount, sources, { unit: 'para' }),
  };
}

/** The name of the main account itself, or the one that all its sub-accounts share. */
function nameOf(code: string, all: readonly SourceRef[]): string {
  const sources = all.filter(({ id }) => !id.endsWith(REST));
  const own = sources.findLast(({ id }) => id.trim() === code);
  if (own) return stripCode(own.label, code) || UNKNOWN_ACCOUNT;
  const [name, ...others] = new Set(sources.map(({ id, label }) => stripCode(label, id.trim())));
  return (!others.length && name) || UNKNOWN_ACCOUNT;
}

/** Ends the id of the source that stands for all further accounts of a main account. */
const REST = '.…';

/** More than anybody reads behind the amounts of a statement, and few enough to be read with it each time. */
const MOST_ACCOUNTS = 2000;

/**
 * The figures of one statement. Where thousands of accounts stand behind them, each main account names its first ones
 * and the rest in one sum, so that its whole amount can still be told.
 */
export function withFewerSources<Line extends { figure: Figure }>(lines: readonly Line[]): Line[] {
  const accountsOf = ({ figure: { sources } }: Line) =>
    Map.groupBy(sources, ({ kind, id }) => (kind === 'mizan' && extractMainAccountCode(id)) || '');
  const counts = lines.flatMap((line) => [...accountsOf(line).values()].map(({ length }) => length));
  const named = (most: number) => counts.reduce((sum, count) => sum + Math.min(count, most), 0);
  let most = MOST_ACCOUNTS;
  while (most > 1 && named(most) > MOST_ACCOUNTS) most = Math.floor(most / 2);
  return lines.map((line) => {
    if (line.figure.sources.length <= most) return line;
    const sources = [...accountsOf(line)].flatMap(([code, own]) =>
      code && own.length > most + 1 ? [...own.slice(0, most), restOf(code, own.slice(most))] : own,
    );
    return { ...line, figure: { ...line.figure, sources } };
  });
}

const restOf = (code: string, accounts: readonly SourceRef[]): SourceRef =>
  src('mizan', `${code}${REST}`, `${code} … ve ${formatInteger(accounts.length)} hesap daha`, {
    amount: sumOf(accounts, ({ amount }) => amount ?? ZERO),
  });

/** One figure for several: their sum, as sure as the least sure of them; a missing one makes it missing. */
export function mergeFigures(figures: readonly Figure[]): Figure | undefined {
  const [first, ...others] = figures;
  if (!first || !others.length) return first;
  const unknown = figures.find(({ value, status }) => value === null || status === 'eksik');
  if (unknown) return unknown;
  const leastSure = figures.reduce((worst, part) =>
    STATUS_RANK[part.status] > STATUS_RANK[worst.status] ? part : worst,
  );
  return figure(
    toMoney(sumOf(figures, ({ value }) => value ?? ZERO)),
    figures.flatMap(({ sources }) => sources),
    { status: leastSure.status, unit: 'para', note: figures.find(({ note }) => note)?.note },
  );
}
