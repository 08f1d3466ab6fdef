import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import {
  forgetCompanyEntries,
  type KeptEntries,
  KeptEntriesContext,
  unsavedEntries,
} from '#kit/form/kept-entries.ts';
import { mayLeave, registerForm, useOpenForm } from '#kit/form/open-forms.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import { useAuth } from '#kit/session/auth.ts';
import { readStored, writeStored } from '#kit/stored.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import { call, markTemporaryCompany } from '../api/call.ts';
import { queryOf, useApiQuery } from '../api/hooks.ts';
import { forgetCompanyData } from '../api/query-cache.ts';
import { ALL_COMPANIES, AppContext, type AppContextValue } from './app-context.ts';
import { TEMPORARY_DATA_LOST, useLeaveQuestion } from './leave-question.tsx';
import { noteCompany } from './record-address.ts';

interface Selection {
  companyId?: string;
  /** null stands for all periods. */
  periodId?: string | null;
}

const isSelection = (value: unknown): value is Selection => typeof value === 'object' && value !== null;

/** A year often stands empty beside the part of it that has been analysed. */
const analysedOf = (periods: readonly FiscalPeriod[], proposed = periods[0]) =>
  proposed?.analysed
    ? proposed
    : (periods.find(({ year, analysed }) => analysed && year === proposed?.year) ?? proposed);

const samePeriod = (periods: readonly FiscalPeriod[], wanted: FiscalPeriod | undefined) =>
  analysedOf(
    periods,
    periods.find(({ startDate, endDate }) => startDate === wanted?.startDate && endDate === wanted.endDate) ??
      periods.find(
        ({ year, interimMonths }) => year === wanted?.year && interimMonths === wanted.interimMonths,
      ),
  );

async function deleteTemporaryCompany(): Promise<void> {
  const { neden } = await call('gecici.birak', {});
  if (neden) notifyInfo(neden);
}

interface Props {
  /** Awaited before another company takes the place of the chosen one. */
  onLeaveCompany(): Promise<void>;
  children: ReactNode;
}

/** Keeps the company and period of the top bar, for each user as he left them. */
export function AppContextProvider({ onLeaveCompany, children }: Props) {
  const { user } = useAuth();
  const cache = useQueryClient();
  const storageKey = `zv.baglam.${user?.id}`;
  const [selection, setSelection] = useState(() => {
    const last = readStored<Selection>(storageKey, {}, isSelection);
    noteCompany(last.companyId);
    return last;
  });
  // Whoever chooses a company and then its period still holds the functions of the company before.
  const latest = useRef(selection);
  const [question, askToLeave] = useLeaveQuestion();
  const geciciSecili = selection.companyId === GECICI_SIRKET_ID;
  const [entries] = useState<KeptEntries>(() => new Map());

  useEffect(
    () =>
      registerForm({
        lostBy: 'oturum',
        get unsaved() {
          return unsavedEntries(entries);
        },
      }),
    [entries],
  );

  useOpenForm(geciciSecili, { unsaved: TEMPORARY_DATA_LOST, lostBy: 'oturum' });

  const list = useApiQuery('companies.list', {});
  const temporary = useApiQuery('companies.get', { id: GECICI_SIRKET_ID }, { enabled: geciciSecili });
  const companies = list.data ?? [];
  const chosen = geciciSecili ? temporary.data : companies.find(({ id }) => id === selection.companyId);
  // The first start opens the first company. One that is gone later gives way to none: the next entry would land in
  // another company's books.
  const company = selection.companyId === undefined ? companies[0] : chosen;
  const companyId = company?.id ?? ALL_COMPANIES;
  const periodList = useApiQuery('periods.list', { companyId }, { enabled: company !== undefined });
  const periods = periodList.data ?? [];
  const period =
    selection.periodId === null
      ? undefined
      : (periods.find(({ id }) => id === selection.periodId) ?? analysedOf(periods));

  // The next user begins in the real data.
  useEffect(() => () => markTemporaryCompany(false), []);

  const select = (next: Selection) => {
    // The temporary company is gone when the program starts again.
    if (next.companyId !== GECICI_SIRKET_ID) writeStored(storageKey, next);
    latest.current = next;
    noteCompany(next.companyId);
    setSelection(next);
  };

  const settle = useEffectEvent(select);
  const settled = companies.length && !geciciSecili ? (company?.id ?? ALL_COMPANIES) : selection.companyId;
  useEffect(() => {
    if (settled !== selection.companyId) settle({ companyId: settled });
  }, [settled, selection.companyId]);

  /** Reads what the frame shows of a company before it is selected, so that no screen sees it half known. */
  async function prepare(id: string): Promise<Selection> {
    if (id === ALL_COMPANIES) return { companyId: id };
    if (id === GECICI_SIRKET_ID) {
      await call('gecici.ac', {});
      await cache.fetchQuery(queryOf('companies.get', { id }));
    } else if (!companies.some((known) => known.id === id)) await list.refetch();
    const known = await cache.fetchQuery(queryOf('periods.list', { companyId: id }));
    const all = latest.current.periodId === null;
    return { companyId: id, periodId: all ? null : samePeriod(known, period)?.id };
  }

  /** Enters or leaves the temporary company: no answer from the other side may stay or arrive. */
  async function cross(next: Selection): Promise<void> {
    markTemporaryCompany(!geciciSecili);
    flushSync(() => select(next));
    await forgetCompanyData(cache);
    if (!geciciSecili) return;
    forgetCompanyEntries(entries, GECICI_SIRKET_ID);
    await deleteTemporaryCompany().catch(notifyError);
  }

  /** Where the user was before he entered the temporary company. */
  const lastRealCompany = () =>
    readStored<Selection>(storageKey, {}, isSelection).companyId ?? companies[0]?.id ?? ALL_COMPANIES;

  async function setCompanyId(id: string): Promise<boolean> {
    if (id === companyId) return true;
    if (geciciSecili && !(await askToLeave())) return false;
    if (!(await mayLeave('sirket'))) return false;
    try {
      const next = await prepare(id);
      // All companies include the one whose record is open.
      if (id !== ALL_COMPANIES) await onLeaveCompany();
      if (geciciSecili || id === GECICI_SIRKET_ID) await cross(next);
      else select(next);
      return true;
    } catch (error) {
      notifyError(error);
      return false;
    }
  }

  const kept = useMemo(() => ({ entries, companyId }), [entries, companyId]);
  const value: AppContextValue = {
    companyId,
    company,
    companies,
    setCompanyId,
    periodId: period?.id ?? null,
    period,
    periods,
    setPeriodId: (id) => select({ companyId, ...latest.current, periodId: id }),
    geciciSecili,
    geciciAyrilmaOnayi: async () => !geciciSecili || setCompanyId(lastRealCompany()),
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
      <KeptEntriesContext value={kept}>{shown && children}</KeptEntriesContext>
      {question}
    </AppContext>
  );
}
