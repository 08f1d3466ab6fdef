import { toMoney, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure, STATUS_RANK } from '../../../money/figure.ts';
import type { SourceRef } from '../../../money/source-ref.ts';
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
function nameOf(code: string, sources: readonly SourceRef[]): string {
  const own = sources.findLast(({ id }) => id.trim() === code);
  if (own) return stripCode(own.label, code) || UNKNOWN_ACCOUNT;
  const [name, ...others] = new Set(sources.map(({ id, label }) => stripCode(label, id.trim())));
  return (!others.length && name) || UNKNOWN_ACCOUNT;
}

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
