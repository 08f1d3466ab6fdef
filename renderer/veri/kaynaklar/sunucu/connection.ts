// The way from a server to sources that can be read, as the setup wizard and the add-from-source window go it.
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import type { EnvironmentCheck } from '#shared/contracts/kaynak/ortam.ts';
import type { FirmScan } from '#shared/contracts/kaynak/toplu.ts';
import type { SourceTests } from '../okuyucu/network-step.tsx';
import type { ReaderStatus } from '../okuyucu/reader-step.tsx';
import type { FirmChoices } from './choices.ts';
import type { SelectionMeta, Target } from './target.ts';

/**
 * The fields depend on one another: `choices` and `firmScan` belong to `target`, while `meta` and
 * `tests` are looked up by source id.
 */
export interface Connection {
  target: Target | null;
  firmScan: FirmScan | null;
  choices: FirmChoices;
  sources: readonly DataSource[];
  meta: SelectionMeta;
  readerStatus: ReaderStatus;
  readerMessage: string | null;
  tests: SourceTests;
  network: readonly EnvironmentCheck[] | null;
}

export const NO_CONNECTION: Connection = {
  target: null,
  firmScan: null,
  choices: {},
  sources: [],
  meta: {},
  readerStatus: 'bekliyor',
  readerMessage: null,
  tests: {},
  network: null,
};

/**
 * Callers name only the fields that differ, so an implementation has to merge them into the former
 * connection; replacing it would lose the rest.
 */
export type ChangeConnection = (changes: Partial<Connection>) => void;

/**
 * One source without a secret is enough for 'bekliyor', while an empty list counts as 'hazir',
 * because `every` holds for no items. Sources that have no last test get no entry in `tests`.
 */
export const withSources = (sources: readonly DataSource[], meta: SelectionMeta): Partial<Connection> => ({
  sources,
  meta,
  readerStatus: sources.every(({ hasSecret }) => hasSecret) ? 'hazir' : 'bekliyor',
  readerMessage: null,
  // A wizard that is taken up again knows what was tested before.
  tests: Object.fromEntries(
    sources.flatMap(({ id, lastTest }) => (lastTest ? [[id, { result: lastTest, error: null }]] : [])),
  ),
});

/**
 * Counts over the present sources, so a result left under another id adds nothing. An untested
 * source, or one whose result isn't read-only, isn't counted either.
 */
export const passedCount = ({ sources, tests }: Connection): number =>
  sources.filter(({ id }) => tests[id]?.result?.readOnly).length;

/**
 * Null means that the listing gives no reason to wait.
 */
export function listingReason({ firmScan }: Connection): string | null {
  if (!firmScan) return 'Firmaları listeleyin.';
  return firmScan.firms.length ? null : 'Bu örnekte seçilebilir firma veri tabanı yok.';
}
