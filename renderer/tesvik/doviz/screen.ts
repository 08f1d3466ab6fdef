// What the tabs share: the company, its files and the selected file's state.
import { createContext, useContext, useState } from 'react';
import { usePermission } from '#kit/session/permission.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { DosyaDurumu } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { DD_SEKMELER, type DdSekme } from '#shared/tesvik/doviz/yerler.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useTesvikScope } from '../kit/scope.ts';

export const RECORD_STATUS_LABELS = { aktif: 'Etkin', arsiv: 'Arşivde' } as const;

/** The company's files with the selected one; a tab that lists sales gets them page by page. */
export function useDovizScreen() {
  const { companyId, companyLabel } = useTesvikScope();
  const { periodId } = useAppContext();
  const [filters, setFilters] = useUrlFilters();
  const sekme = DD_SEKMELER.find((value) => value === filters.sekme) ?? 'genel';
  const fileId = typeof filters.dosya === 'string' ? filters.dosya : null;
  const includeArchived = filters.arsiv === true;
  const list = `${companyId}:${fileId}:${sekme}:${includeArchived}`;
  const [page, setPage] = useState({ list, offset: 0 });
  const offset = page.list === list ? page.offset : 0;
  const query = useApiQuery(
    'dovizDonusum.durum',
    {
      companyId: companyId ?? '',
      fileId,
      periodId,
      includeArchived,
      sales: sekme === 'basvuru' ? 'basvuru' : 'tumu',
      salesOffset: offset,
    },
    {
      enabled: companyId !== undefined,
      // While the next page or tab is read, the company's last answer stays in sight.
      placeholderData: (last, lastQuery) =>
        JSON.stringify(lastQuery?.queryKey ?? '').includes(companyId ?? '-') ? last : undefined,
    },
  );
  return {
    companyId: companyId ?? '',
    hasCompany: companyId !== undefined,
    companyLabel: companyId === undefined ? '' : companyLabel,
    query,
    data: query.data,
    yukleniyor: companyId !== undefined && query.isPending,
    sekme,
    selectTab: (next: DdSekme) => setFilters({ ...filters, sekme: next === 'genel' ? undefined : next }),
    selectFile: (dosya: string) => setFilters({ ...filters, dosya }, { toTop: true }),
    includeArchived,
    setIncludeArchived: (arsiv: boolean) => setFilters({ ...filters, arsiv }),
    offset,
    setOffset: (next: number) => setPage({ list, offset: next }),
  };
}
export type DovizScreen = ReturnType<typeof useDovizScreen>;

/** The screen with a file to work on. */
export interface OpenFile {
  screen: DovizScreen;
  selected: DosyaDurumu;
  suggestions: OperationOutput<'dovizDonusum.durum'>['suggestions'];
}

export const OpenFileContext = createContext<OpenFile | null>(null);

export function useOpenFile(): OpenFile {
  const open = useContext(OpenFileContext);
  if (!open) throw new Error('useOpenFile yalnız açık dosyanın sekmelerinde kullanılabilir.');
  return open;
}

/** Why nothing can be written to the file now. */
export function useWriteReason(): string | null {
  const { selected } = useOpenFile();
  const { reasonFor } = usePermission();
  return (
    reasonFor('edit', 'uyum') ??
    (selected.file.status === 'arsiv' ? 'Dosya arşivde; önce yeniden etkinleştirin.' : null)
  );
}
