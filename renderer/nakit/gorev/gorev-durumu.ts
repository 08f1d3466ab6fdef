import { useMemo } from 'react';
import { openScreen } from '#kit/page/open-screen.ts';
import type { StepTaskState } from '#shared/contracts/takvim/gorev.ts';
import type { TaskSourceScreen } from '#shared/nakit/tasks.ts';
import { useApiQuery } from '../../app/api/hooks.ts';

/** A step of an analysis keeps its task when the period is analysed again. */
export const stepKeyOf = (
  { periodId }: { periodId: string },
  ...step: readonly (string | number)[]
): string => [periodId, ...step].join(':');

/** The tasks that a screen's steps have, by the steps' keys. */
export function useGorevDurumu(
  kaynak: TaskSourceScreen,
  companyId: string | null | undefined,
  keys: readonly string[],
): ReadonlyMap<string, StepTaskState> {
  const anahtarlar = [...new Set(keys)].sort();
  const { data } = useApiQuery(
    'gorev.kaynakDurumu',
    { companyId: companyId ?? '', kaynak, anahtarlar },
    { enabled: Boolean(companyId) && anahtarlar.length > 0 },
  );
  return useMemo(() => new Map(data?.items.map((state) => [state.anahtar, state])), [data]);
}

export const openTaskList = () => openScreen('/nakit/gunluk-finans', { sekme: 'bugun' });
