// What the four office screens share.
import type { ReactNode } from 'react';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { type Addition, AddRecord } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { ofisDurumDegistir } from '#shared/contracts/takvim/ofis-records.ts';
import type { OfisCommon } from '#shared/contracts/takvim/ofis-views.ts';
import { OFIS_REPORT_CODE, type OfisIssue, type OfisTarget } from '#shared/takvim/ofis/vocabulary.ts';
import { ALL_COMPANIES, useAppContext } from '../../app/context/app-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';

/** In a low window the figures give the screen's list the first place. */
const YoneticiOzeti = ({ summary }: Pick<OfisCommon, 'summary'>) => (
  <div data-ofis-yonetici="" className="low:order-last">
    <KpiGrid className="grid-cols-4 gap-3">
      <KpiCard title={`Yaklaşan süreler (${summary.windowDays} gün)`} value={summary.upcoming} />
      <KpiCard title="Geciken işler" value={summary.overdue} />
      <KpiCard title="Eksik belgeler" value={summary.missingDocs} />
      <KpiCard title="Tamamlanma oranı" value={summary.completion} />
      <KpiCard title="Bekleyen vergi ödemesi" value={summary.pendingTax} />
      <KpiCard title="Bekleyen hizmet ücreti alacağı" value={summary.receivable} />
      <KpiCard title="Vadesi geçmiş alacak" value={summary.overdueReceivable} />
    </KpiGrid>
  </div>
);

const SEVERITIES = {
  kritik: { label: 'Kritik', tone: 'danger' },
  uyari: { label: 'Dikkat', tone: 'warning' },
  bilgi: { label: 'Bilgi', tone: 'info' },
} as const;

/**
 * Issues with the same message are merged, since the message is also the React key and has to be
 * unique. A Map keeps the place of the first entry but the value of the last: A as uyari, B, then
 * A as kritik gives A as kritik, then B. An empty list yields false, which React renders as
 * nothing, so no empty ul is left behind.
 */
export const IssueList = ({ issues }: { issues: readonly OfisIssue[] }) =>
  issues.length > 0 && (
    <ul className="grid gap-1 text-sm">
      {[...new Map(issues.map((issue) => [issue.message, issue])).values()].map(({ severity, message }) => (
        <li key={message} className="flex items-start gap-2">
          <StatusBadge {...SEVERITIES[severity]} className="shrink-0" />
          {message}
        </li>
      ))}
    </ul>
  );

/** An office screen's choice of records, and the ways in which they are written. */
export function useOfis() {
  // The context marks the choice of every company with ALL_COMPANIES, whereas the queries express
  // it by leaving companyId undefined. The translation is made here once, so screens should pass
  // on input and not read the context's companyId themselves.
  const { companyId } = useAppContext();
  const [filters, setFilters] = useUrlFilters();
  return {
    ...useRecordActions<OfisTarget>('uyum', ofisDurumDegistir),
    input: {
      companyId: companyId === ALL_COMPANIES ? undefined : companyId,
      includeArchived: filters.arsiv === true,
    },
    filters,
    setFilters,
  };
}
/**
 * Derived from the hook, so a value added to its return reaches OfisPage without a second
 * declaration. A screen calls useOfis once and hands the result down: the dialogs that OfisPage
 * renders must come from the same call as the open and formAction used by the lists.
 */
export type Ofis = ReturnType<typeof useOfis>;

interface Props {
  ofis: Ofis;
  title: string;
  description: string;
  /** Marks the screen's summary. */
  kimlik: string;
  /**
   * Only the shared part of a query is asked for, so a screen can pass its own richer view as long
   * as it extends OfisCommon.
   */
  query: { data: OfisCommon | undefined; isError: boolean };
  /** Adds to the screen's only list. */
  add?: Addition;
  children: ReactNode;
}

export function OfisPage({ ofis, title, description, kimlik, query, add, children }: Props) {
  const { input } = ofis;
  const { setCompanyId } = useAppContext();
  // An undefined company becomes null here, an explicit value for all companies. The report button
  // and the general note get the same params and so speak of the same company; the archive filter
  // is not among them.
  const params = { sirket: input.companyId ?? null };
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title={title}
        description={description}
        actions={
          <>
            {add && <AddRecord inHead add={add} module="uyum" loading={!query.data} />}
            <RaporAlDugmesi code={OFIS_REPORT_CODE} params={params} />
          </>
        }
      />
      <GenelDegerlendirmeNotu code={OFIS_REPORT_CODE} params={params} />
      <OkunanOzet query={query} onek="ofis" kimlik={kimlik} />
      {query.data?.outsidePortfolio && (
        <Button
          variant="outline"
          className="justify-self-start"
          onClick={() => void setCompanyId(ALL_COMPANIES)}
        >
          Tüm şirketleri göster
        </Button>
      )}
      {query.data && <YoneticiOzeti summary={query.data.summary} />}
      {children}
      {ofis.dialogs}
    </div>
  );
}
