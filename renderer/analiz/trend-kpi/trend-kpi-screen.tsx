/*
 * Shows the ratio series of one company on one tab and its KPI thresholds on the other. The page
 * reads the scope first: with all companies selected it asks for a single company and mounts
 * neither tab, so neither of their queries is sent. Otherwise the trend tab fetches the periods
 * and series in one answer, and RatioSeries filters that answer by ratio group without asking
 * again. Periods set the rows of each table, and the points are matched to them by run id.
 */
import { useState } from 'react';
import { Chart } from '#kit/charts/chart.tsx';
import { Card } from '#kit/fields/card.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { NO_COMPANY_REPORT_REASON } from '#renderer/app/context/company-scope.ts';
import type { RatioTrend } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { RATIO_GROUP_LABELS } from '#shared/oran/definitions/definition.ts';
import { TREND_KPI_REPORT_CODE } from '#shared/rapor/codes.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { Answered } from '../frame/answered.tsx';
import { BandBadge } from '../frame/band-badge.tsx';
import { DefterTuruUyarisi } from '../frame/book-type-warning.tsx';
import { FigureTable } from '../frame/figure-table.tsx';
import { useAnalizScope } from '../frame/run-selection.ts';
import { formatUnitValue, ratioFormat } from '../frame/unit-format.ts';
import { OranAdi } from '../oran/oran-adi.tsx';
import { KpiTab } from './kpi-tab.tsx';

/**
 * as const keeps the values as literal types, so the comparison with 'trend' below is checked by
 * the compiler.
 */
const TABS = [
  { value: 'trend', label: 'Trend' },
  { value: 'kpi', label: 'KPI alarmları' },
] as const;

/**
 * The selected tab lives in the address under sekme. KpiTab is keyed by company, so changing the
 * company remounts it and drops local state, such as an open form that belongs to the previous
 * one. The report button stays visible without a company but is disabled with a reason.
 */
export function TrendKpiPage() {
  const { companyId, allCompanies } = useAnalizScope();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        eyebrow="Analiz"
        title="Trend ve KPI Alarmları"
        description="Çok dönem oran serileri ve KPI eşikleri; eşik aşılınca bildirim merkezine uyarı düşer. Oran adına tıklayınca oranın bilgisi bu ekrandan çıkmadan açılır."
        actions={
          <RaporAlDugmesi
            code={TREND_KPI_REPORT_CODE}
            params={{ sirket: companyId }}
            baslik="Trend ve KPI Alarmları raporu"
            disabledReason={allCompanies ? NO_COMPANY_REPORT_REASON : null}
          />
        }
      />
      <DefterTuruUyarisi />
      {allCompanies ? (
        <ScopeNeeded description="Trend ve KPI eşikleri şirket bazındadır." />
      ) : (
        <>
          <TabBar tabs={TABS} value={tab} onChange={setTab} />
          {tab === 'trend' ? (
            <TrendTab companyId={companyId} />
          ) : (
            <KpiTab key={companyId} companyId={companyId} />
          )}
          <Disclaimer text={RATING_DISCLAIMER} />
        </>
      )}
    </div>
  );
}

/**
 * An answer without periods is a valid one: the company has no finished analysis yet, so the user
 * is sent to the upload screen instead of seeing empty cards.
 */
function TrendTab({ companyId }: { companyId: string }) {
  const query = useApiQuery('analiz.trend', { companyId });
  return (
    <Answered query={query} what="Oran serileri">
      {(trend) =>
        trend.periods.length ? (
          <RatioSeries trend={trend} />
        ) : (
          <EmptyState
            title="Tamamlanmış analiz yok"
            description="Seri için dönemlerin mizanlarını yükleyip analiz edin."
            action={<Button onClick={() => openScreen('/veri/belge-yukle')}>Belge yükle’ye git</Button>}
          />
        )
      }
    </Answered>
  );
}

function RatioSeries({ trend: { periods, series } }: { trend: RatioTrend }) {
  // Offers only groups that have at least one series, so no choice leads to an empty page. The
  // order is that of RATIO_GROUP_LABELS and not of the answer.
  const groups = Object.entries(RATIO_GROUP_LABELS)
    .filter(([key]) => series.some(({ group }) => group === key))
    .map(([value, label]) => ({ value, label }));
  // The first group is taken on mount only; data that arrives later does not reset the user's
  // choice. Without any series the value is an empty string and no card is drawn.
  const [group, setGroup] = useState(groups[0]?.value ?? '');
  return (
    <>
      <div className="w-68">
        <OptionSelect
          id="oran-grubu"
          label="Oran grubu"
          size="sm"
          value={group}
          onChange={setGroup}
          options={groups}
        />
      </div>
      <div className="grid grid-cols-2 items-start gap-3">
        {series
          .filter((one) => one.group === group)
          .map(({ code, name, unit, points }) => {
            // Each period gets a row, even when the ratio has no point for it. The nulls must
            // stand before the spread: a found point overwrites them, and a missing one spreads
            // undefined and leaves them. With three periods and points for the first and third,
            // the second row keeps a null value and band, so the tables of all ratios line up.
            const rows = periods.map(({ runId, periodLabel }) => ({
              periodLabel,
              runId,
              value: null,
              band: null,
              ...points.find((point) => point.runId === runId),
            }));
            // The clickable name uses the last period's run. The chart needs at least two rows, as
            // one point makes no line. Null is passed on as null, because Number(null) is 0 and
            // would draw a period without a value as zero. The table below formats the original
            // value and not the converted number, so it loses no digits to floating point there.
            return (
              <Card key={code}>
                <h2 className="font-medium text-sm">
                  <OranAdi code={code} runId={periods.at(-1)?.runId}>
                    {name}
                  </OranAdi>
                </h2>
                {rows.length > 1 && (
                  <Chart
                    type="line"
                    height={150}
                    xKey="periodLabel"
                    series={[{ key: 'value', label: name }]}
                    valueFormat={ratioFormat(unit)}
                    data={rows.map(({ periodLabel, value }) => ({
                      periodLabel,
                      value: value === null ? null : Number(value),
                    }))}
                  />
                )}
                <FigureTable caption={`${name} serisi`} headers={['Dönem', 'Değer', 'Bant']}>
                  {rows.map(({ runId, periodLabel, value, band }) => (
                    <tr key={runId}>
                      <th scope="row">{periodLabel}</th>
                      <td>{formatUnitValue(unit, value)}</td>
                      <td>
                        <BandBadge band={band} fallback={EMPTY_VALUE} />
                      </td>
                    </tr>
                  ))}
                </FigureTable>
              </Card>
            );
          })}
      </div>
    </>
  );
}
