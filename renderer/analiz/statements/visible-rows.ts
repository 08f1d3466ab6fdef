import type { FormalRowDto } from '#shared/contracts/analiz-resmi.ts';
import type { StatementPrefs } from './preferences.ts';

type Row = Pick<FormalRowDto, 'key' | 'kind' | 'parentKey' | 'current' | 'previous'>;

/** The rows that the user wants to see: without empty groups, with the accounts or without. */
export function gorunenSatirlar<R extends Row>(
  rows: readonly R[],
  { altHesaplar, sifirGizle }: Pick<StatementPrefs, 'altHesaplar' | 'sifirGizle'>,
): R[] {
  const parents = new Set(rows.map(({ parentKey }) => parentKey));
  const hidden = new Set(
    rows
      .filter(({ key, kind, current, previous }) =>
        Boolean(sifirGizle && kind === 'grup' && !current && !previous && !parents.has(key)),
      )
      .map(({ key }) => key),
  );
  return rows.filter(({ key, kind, parentKey }) =>
    kind === 'hesap' ? altHesaplar && !hidden.has(parentKey ?? '') : !hidden.has(key),
  );
}
