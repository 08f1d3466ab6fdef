/*
 * Renames the two statement preferences to the options of the shared filter, so the folding rules
 * stay in one place.
 */
import { type FoldableRow, visibleRows } from '#shared/analiz/tablolar/formal/visible-rows.ts';
import type { StatementPrefs } from './preferences.ts';

export const gorunenSatirlar = <Row extends FoldableRow>(
  rows: readonly Row[],
  { altHesaplar, sifirGizle }: Pick<StatementPrefs, 'altHesaplar' | 'sifirGizle'>,
): Row[] => visibleRows(rows, { showAccounts: altHesaplar, hideZeroGroups: sifirGizle });
