import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { useAuth } from '#kit/session/auth.ts';
import { readStored, writeStored } from '#kit/stored.ts';
import type { FiscalPeriod } from '#shared/contracts/periods.ts';
import { GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import { call, markTemporaryCompany } from '../api/call.ts';
import { queryKeyOf, useApiQuery } from '../api/hooks.ts';
import { forgetCompanyData } from '../api/query-cache.ts';
import { ALL_COMPANIES, AppContext, type AppContextValue } from './app-context.ts';
import { useLeaveQuestion } from './leave-question.tsx';

interface Selection {
  companyId?: string;
  /** null stands for all periods. */
  periodId?: string | null;
}

const isSelection = (value: unknown): value is Selection => typeof value === 'object' && value !== null;

const samePeriod = (periods: readonly FiscalPeriod[], wanted: FiscalPeriod | undefined) =>
  periods.find(({ year, interimMonths }) => year === wanted?.year && interimMonths === wanted.interimMonths);

/** Keeps the company and period of the top bar, for each user as he left them. */
export function AppContextProvider({ children }: { children: ReactNode }) {
  const { user } = useAuth();
  const cache = useQueryClient();
  const storageKey = `zv.baglam.${user?.id}`;
  const [selection, setSelection] = useState(() => readStored<Selection>(storageKey, {}, isSelection));
  const [question, geciciAyrilmaOnayi] = useLeaveQuestion();

  const list = useApiQuery('companies.list', {});
  const companies = list.data ?? [];
  const company =
    selection.companyId === ALL_COMPANIES
      ? undefined
      : (companies.find(({ id }) => id === selection.companyId) ?? companies[0]);
  const companyId = company?.id ?? ALL_COMPANIES;
  const periodList = useApiQuery('periods.list', { companyId }, { enabled: company !== undefined });
  const periods = periodList.data ?? [];
  const period =
    selection.periodId === null
      ? undefined
      : (periods.find(({ id }) => id === selection.periodId) ?? periods[0]);
  const geciciSecili = companyId === GECICI_SIRKET_ID;

  // The next user begins in the real data.
  useEffect(() => () => markTemporaryCompany(false), []);

  const select = (next: Selection) => {
    // The temporary company is gone when the program starts again.
    if (next.companyId !== GECICI_SIRKET_ID) writeStored(storageKey, next);
    setSelection(next);
  };

  const periodsOf = (id: string) =>
    cache.fetchQuery({
      queryKey: queryKeyOf('periods.list', { companyId: id }),
      queryFn: () => call('periods.list', { companyId: id }),
    });

  /** The company's periods are there before it is shown, so that no screen sees it without one. */
  async function setCompanyId(id: string): Promise<boolean> {
    if (id === companyId) return true;
    if (geciciSecili && !(await geciciAyrilmaOnayi())) return false;
    try {
      if (id !== ALL_COMPANIES && !companies.some((known) => known.id === id)) await list.refetch();
      const known = id === ALL_COMPANIES ? [] : await periodsOf(id);
      const next = { companyId: id, periodId: samePeriod(known, period)?.id };
      const temporary = id === GECICI_SIRKET_ID;
      if (temporary === geciciSecili) select(next);
      else {
        markTemporaryCompany(temporary);
        flushSync(() => select(next));
        await forgetCompanyData(cache);
      }
      return true;
    } catch (error) {
      notifyError(error);
      return false;
    }
  }

  const value: AppContextValue = {
    companyId,
    company,
    companies,
    setCompanyId,
    periodId: period?.id ?? null,
    period,
    periods,
    setPeriodId: (id) => select({ companyId, periodId: id }),
    geciciSecili,
    geciciAyrilmaOnayi: async () => !geciciSecili || geciciAyrilmaOnayi(),
  };

  const [shown, setShown] = useState(false);
  if (!shown && list.data && (!company || periodList.data)) setShown(true);
  const failed = list.error ?? periodList.error;
  if (!shown && failed)
    return (
      <QueryErrorNotice
        className="m-6"
        error={failed}
        what="Şirket listesi"
        onRetry={() => void (list.error ? list : periodList).refetch()}
      />
    );
  return (
    <AppContext value={value}>
      {shown && children}
      {question}
    </AppContext>
  );
}
