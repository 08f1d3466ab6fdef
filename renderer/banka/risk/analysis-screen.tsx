/*
 * Shows limits, risk and usage of the banks in one currency, for the company in scope. The page
 * reads the currency from the list filters, queries with it, and hands the one answer to the
 * analysis view, which spreads it over totals, bank table, cards, issues and chart. Ratios, bands
 * and cross-check results arrive ready in that answer; the code here chooses tones, blanks what
 * was not recorded and turns decimals into chart numbers. The report button gets the same currency
 * as the query, so the two change together.
 */
import { GaugeIcon } from 'lucide-react';
import { ChartCard } from '#kit/charts/chart-card.tsx';
import { Card } from '#kit/fields/card.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { WarningList } from '#kit/steps/warning-list.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { IlgiliOranlar } from '#renderer/analiz/oran/ilgili/banka-oranlari.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useOpenSource } from '#renderer/app/links/use-links.ts';
import { CROSS_CHECK_LABELS, type CrossCheckStatus } from '#shared/banka/limit/thresholds.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { BankRiskAnalysis, BankUsage } from '#shared/contracts/banka/risk.ts';
import { BANK_RISK_REPORT_CODE } from '#shared/rapor/codes.ts';
import { readDecimal } from '#shared/text/display.ts';
import { useListFilters } from '../frame/filters.ts';
import { FirstStep } from '../frame/first-step.tsx';
import { CURRENCY_OPTIONS } from '../frame/lookups.ts';
import { useBankReport } from '../frame/report.tsx';
import { useBankaScope } from '../frame/scope.ts';
import { CfoCardView } from './cfo-card.tsx';
import { UsageBar } from './usage-bar.tsx';

/**
 * A pair that could not be compared is neutral, so it reads neither as agreement nor as a
 * difference.
 */
const CROSS_CHECK_TONES = { uyumlu: 'success', farkli: 'warning', karsilastirilamadi: 'neutral' } as const;
/**
 * Translates the severities of the analysis into those of the warning list. Just the gravest
 * differs: hata becomes kritik.
 */
const SEVERITIES = { hata: 'kritik', uyari: 'uyari', bilgi: 'bilgi' } as const;

const CrossCheckBadge = ({ status }: { status: CrossCheckStatus }) => (
  <StatusBadge label={CROSS_CHECK_LABELS[status]} tone={CROSS_CHECK_TONES[status]} />
);

/**
 * One row per bank, with the overall cross-check badge in the toolbar. The recorded figures and
 * the usage bar depend on the bank having a limit record; product risk and the Findeks difference
 * are passed on regardless.
 */
function BankTable({
  analysis: { findeks, currency, thresholds, crossCheck },
}: {
  analysis: BankRiskAnalysis;
}) {
  // The accessor ignores the row because the whole analysis is in one currency.
  const column = columnsOf<BankUsage>(() => currency);
  // Builds an accessor for one field. A bank with recorded false gives null for limit, risk and
  // available, so that whatever stands in those fields is not shown as a reported amount.
  const reported = (key: 'limit' | 'risk' | 'available') => (bank: BankUsage) =>
    bank.recorded ? bank[key] : null;
  return (
    <DataTable
      caption="Bankalara göre limit kullanımı"
      toolbar={<CrossCheckBadge status={crossCheck.status} />}
      data={findeks.banks}
      columns={[
        column.text('Banka', (bank) => bank.name),
        column.figure('Limit', reported('limit')),
        column.figure('Risk', reported('risk')),
        column.figure('Kullanılabilir', reported('available')),
        {
          ...column.figure('Kullanım', (bank) => bank.usage, { align: 'left' }),
          // Replaces the cell of the figure column and keeps its remaining settings. React draws
          // nothing for false, so an unrecorded bank has an empty cell. warnRatio comes after the
          // spread and therefore cannot be overridden by a field of the bank.
          cell: (bank) => bank.recorded && <UsageBar {...bank} warnRatio={thresholds.warn} />,
        },
        column.figure('Ürün riski', (bank) => bank.crossCheck.productRisk, { givesWay: true }),
        column.figure('Findeks farkı', (bank) => bank.crossCheck.difference, { givesWay: true }),
      ]}
      getRowId={(bank) => bank.bankId}
      exportable={false}
      emptyState={<EmptyState compact title="Bu para biriminde limit kaydı yok" />}
    />
  );
}

/**
 * The chart takes plain numbers, while the amounts arrive as decimal text. An absent amount stays
 * null instead of becoming 0, which would draw a limit nobody reported. Use the result for
 * drawing, not for sums, since a number cannot hold every decimal exactly.
 */
const numberOrNull = (value: string | null) => readDecimal(value)?.toNumber() ?? null;

/**
 * Issues are given their position as id, so ids hold for one answer and not across a refetch. An
 * issue gets a source link when it names a table.
 */
function Analysis({ analysis }: { analysis: BankRiskAnalysis }) {
  const { currency, findeks, crossCheck, cards, issues } = analysis;
  // Has to stay above the early return, as React hooks must run in the same order on each render.
  const openSource = useOpenSource();
  // Either kind of record is enough to go on. With 0 limits and 3 products the figures, table and
  // cards are drawn and just the chart at the end is left out; with 0 and 0 the user is sent to
  // the limits screen.
  if (!analysis.limitCount && !analysis.productCount)
    return (
      <FirstStep
        icon={GaugeIcon}
        title={`${currency} için limit veya ürün kaydı yok`}
        description="Bankaların limit ve risklerini girin; kullanım, yoğunlaşma ve yakın vadeler burada hesaplanır."
        to={BANK_ROUTES.limits}
        action="Limit ve Findeks’i aç"
      />
    );
  const shared = { currency, onOpenSource: openSource };
  return (
    <>
      <KpiGrid>
        <KpiCard title="Kayıtlı limit" value={findeks.limit} {...shared} />
        <KpiCard title="Kayıtlı risk (Findeks)" value={findeks.risk} {...shared} />
        <KpiCard title="Kullanılabilir limit" value={findeks.available} {...shared} />
        <KpiCard title="Ürün kayıtlarındaki risk" value={crossCheck.productRisk} {...shared} />
      </KpiGrid>
      {findeks.scope === 'grup' && (
        <Notice>
          Tüm şirketler görünümünde bankaların grup limit ve riski kullanılır; şirketlerin kendi limitleri
          toplanmaz.
        </Notice>
      )}
      <BankTable analysis={analysis} />
      <div className="grid gap-4 md:grid-cols-2">
        {cards.map((card) => (
          <CfoCardView key={card.code} card={card} currency={currency} />
        ))}
      </div>
      <Card title="Kayıtlardaki sorunlar">
        <WarningList
          emptyText="Kayıtlarda sorun bulunmadı."
          items={issues.map(({ severity, message, sourceTable: table }, index) => ({
            id: String(index),
            code: '',
            severity: SEVERITIES[severity],
            message,
            ...(table && { onOpenSource: () => openSource({ table }) }),
          }))}
        />
      </Card>
      {analysis.limitCount > 0 && (
        <ChartCard
          title="Limit ve risk"
          type="bar"
          xKey="name"
          data={findeks.banks
            .filter((bank) => bank.recorded)
            .map(({ name, limit, risk }) => ({
              name,
              limit: numberOrNull(limit.value),
              risk: numberOrNull(risk.value),
            }))}
          series={[
            { key: 'limit', label: 'Limit' },
            { key: 'risk', label: 'Risk' },
          ]}
          valueFormat="money"
          currency={currency}
        />
      )}
    </>
  );
}

export function RiskAnalysisPage() {
  const { companyId } = useBankaScope();
  // An address without a currency means TRY. raw is spread back when the currency changes, so the
  // other filters in the address survive the choice.
  const [{ currency = 'TRY', raw }, setFilters] = useListFilters();
  const { data, error, refetch } = useApiQuery('bankRisk.analysis', {
    companyId,
    currency,
  });
  const report = useBankReport(BANK_RISK_REPORT_CODE, 'Banka Risk Analizi raporu', { paraBirimi: currency });
  // Data wins over the skeleton, and the skeleton gives way to an error. If a refetch fails while
  // data is still held, the notice stands above the earlier figures.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Banka Risk Analizi"
        description="Limitlerin ne kadarı dolu, risk hangi bankalarda toplanıyor, otuz gün içinde ne ödenecek."
        ozet={report.ozet}
        actions={
          <>
            <div className="w-28">
              <OptionSelect
                id="para"
                label="Para birimi"
                value={currency}
                options={CURRENCY_OPTIONS}
                onChange={(para) => setFilters({ ...raw, para })}
              />
            </div>
            {report.button}
          </>
        }
      />
      <QueryErrorNotice error={error} what="Banka risk analizi" onRetry={refetch} />
      {data ? <Analysis analysis={data} /> : !error && <Skeleton className="h-72" />}
      <IlgiliOranlar companyId={companyId} />
    </div>
  );
}
