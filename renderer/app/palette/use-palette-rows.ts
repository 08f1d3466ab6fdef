import { useMemo } from 'react';
import { useSettled } from '#kit/fields/use-settled.ts';
import { useAuth } from '#kit/session/auth.ts';
import type { HelpResult, RecordResult } from '#shared/contracts/ozet/genelbakis.ts';
import { useApiQuery } from '../api/hooks.ts';
import { useMenuAvailability } from '../menu/menu-state.ts';
import { MODULES } from '../routes/modules.ts';
import { buildScreenEntries, type ScreenEntry, searchScreens } from './screen-entries.ts';

export type PaletteRow =
  | { type: 'ekran'; screen: ScreenEntry }
  | { type: 'kayit'; record: RecordResult }
  | { type: 'yardim'; help: HelpResult };

const TYPING_PAUSE_MS = 120;

/** What the search offers: screens at once, then the records and help sections that the main process finds. */
export function usePaletteRows(query: string): { rows: PaletteRow[]; searching: boolean } {
  const { user } = useAuth();
  const menu = useMenuAvailability();
  const entries = useMemo(
    () => buildScreenEntries(MODULES, { user, includeDevOnly: false, menu }),
    [user, menu],
  );
  const q = useSettled(query, TYPING_PAUSE_MS).trim();
  const { data, isFetching } = useApiQuery('genelbakis.ara', { q }, { enabled: q !== '', keepsLast: true });
  const found = q && query.trim() ? data : undefined;
  return {
    rows: [
      ...searchScreens(entries, query).map((screen) => ({ type: 'ekran' as const, screen })),
      ...(found?.records ?? []).map((record) => ({ type: 'kayit' as const, record })),
      ...(found?.help.results ?? []).map((help) => ({ type: 'yardim' as const, help })),
    ],
    // Until then the records and help sections are those of what was typed before.
    searching: q !== query.trim() || isFetching,
  };
}
