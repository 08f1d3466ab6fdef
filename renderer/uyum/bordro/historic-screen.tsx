/*
 * Shows the payroll parameters that applied in a chosen year. The page holds the year, queries
 * `bordro.gecmisParametreler` with it and spreads parts of the answer over the cards below. Those
 * cards only format what they receive and share the helpers for dates, values and status. Each has
 * its own way to show a gap: a row saying there is no entry, a notice in place of a tariff, or an
 * empty state.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { UsedParameters } from '#kit/figures/parameter-uses.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { HistoricParameters } from '#shared/bordro/parameter-views.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoney, formatNumber, formatPercent, readDecimal } from '#shared/text/display.ts';
import { yuzdeMetni } from '#shared/vergi/hesap/texts.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { YearField } from './cerceve/fields.tsx';
import { BordroPage } from './cerceve/page.tsx';
import { PAYROLL_TOOLS } from './tools.ts';

/**
 * Only the exact value `ONAYLI` counts as approved. Any other status, including one added later,
 * falls to the warning badge, so an unknown state is never presented as confirmed.
 */
const StatusOf = ({ status }: { status: string }) =>
  status === 'ONAYLI' ? (
    <StatusBadge tone="success" label="Onaylı" />
  ) : (
    <StatusBadge tone="warning" label="Doğrulanmalı" />
  );

const RATE_DECIMALS = 3;
const MOST_DECIMALS = 4;

/**
 * Text that can't be read as a number is returned unchanged rather than dropped. Zero is still
 * formatted, because the check is on the decimal object and not on its value.
 */
function valueText(kind: HistoricParameters['rows'][number]['kind'], value: string): string {
  const number = readDecimal(value);
  if (!number) return value;
  if (kind === 'tutar') return formatMoney(number);
  // Plain numbers keep their own decimals up to the limit: a value with 2 decimals shows 2, one
  // with 5 is shown with 4, and a whole number gets none.
  return kind === 'oran'
    ? formatPercent(number, RATE_DECIMALS)
    : formatNumber(number, Math.min(number.decimalPlaces(), MOST_DECIMALS));
}

/**
 * A null end means the entry is still in force, so it reads "until a new version" instead of
 * showing a date.
 */
const span = (from: string, to: string | null) =>
  `${formatDateTR(from)} – ${to ? formatDateTR(to) : 'yeni sürüme kadar'}`;

/**
 * A parameter can change within a year, so each version gets its own row and the row key joins the
 * code with the start date; the code alone would repeat. A parameter without versions still gets a
 * row, its message spanning the three remaining columns, so that the gap is visible.
 */
function ParameterSet({ year, rows }: HistoricParameters) {
  const title = `${year} bordro parametreleri`;
  return (
    <Card title={title} className="grid-cols-1">
      <PlainTable caption={title} headers={['Parametre', 'Değer', 'Yürürlük', 'Durum']}>
        {rows.flatMap(({ code, label, kind, versions }) =>
          versions.length ? (
            versions.map(({ value, effectiveFrom, effectiveTo, status, basis }) => (
              <tr key={`${code} ${effectiveFrom}`}>
                <th scope="row">
                  {label}
                  <span className="block text-muted text-xs">{basis}</span>
                </th>
                <td className="whitespace-nowrap tabular-nums">{valueText(kind, value)}</td>
                <td className="whitespace-nowrap tabular-nums">{span(effectiveFrom, effectiveTo)}</td>
                <td>
                  <StatusOf status={status} />
                </td>
              </tr>
            ))
          ) : (
            <tr key={code}>
              <th scope="row">{label}</th>
              <td colSpan={3} className="text-muted">
                Bu yıl için defterde yok
              </td>
            </tr>
          ),
        )}
      </PlainTable>
    </Card>
  );
}

/**
 * An error replaces the whole table, so brackets are not shown beside it. A bracket without an
 * upper limit is the open top one and is written as its lower limit followed by "üstü". The lower
 * limit is also the row key and so has to be unique within a tariff.
 */
function Tariff({ title, brackets, error }: HistoricParameters['wageTariff'] & { title: string }) {
  return (
    <Card title={title} className="grid-cols-1">
      {error ? (
        <Notice tone="warning">{error}</Notice>
      ) : (
        <PlainTable caption={title} headers={['Matrah', 'Oran']}>
          {brackets.map(({ lower, upper, rate }) => (
            <tr key={lower} className="tabular-nums">
              <th scope="row">
                {upper ? `${formatMoney(lower)} – ${formatMoney(upper)}` : `${formatMoney(lower)} üstü`}
              </th>
              <td>{yuzdeMetni(rate)}</td>
            </tr>
          ))}
        </PlainTable>
      )}
    </Card>
  );
}

/**
 * Used for both the minimum wage and the severance ceiling, whose lists share one shape. The start
 * date is the row key, so two periods in a list must not begin on the same day.
 */
function Periods({ title, periods }: { title: string; periods: HistoricParameters['minimumWage'] }) {
  return (
    <Card title={title} className="grid-cols-1">
      {periods.length ? (
        <PlainTable caption={title} headers={['Dönem', 'Tutar', 'Durum', 'Dayanak']}>
          {periods.map(({ from, to, amount, status, basis }) => (
            <tr key={from}>
              <th scope="row" className="whitespace-nowrap tabular-nums">
                {span(from, to)}
              </th>
              <td>
                <MoneyCell figure={amount} />
              </td>
              <td>
                <StatusOf status={status} />
              </td>
              <td className="text-muted">{basis}</td>
            </tr>
          ))}
        </PlainTable>
      ) : (
        <EmptyState compact title="Parametreler defterinde sürümü yok" />
      )}
    </Card>
  );
}

export function HistoricParametersPage() {
  // Kept as text because the year field works with strings; it starts at the current year of the
  // computer's clock.
  const [year, setYear] = useState(String(new Date().getFullYear()));
  // The query takes the year as a number, so changing the field changes its parameters. The cards
  // wait for `data`, while the year field stays on screen in each state, which lets the user pick
  // another year after a failed request.
  const { data, error, refetch } = useApiQuery('bordro.gecmisParametreler', { year: Number(year) });
  const { title, description } = PAYROLL_TOOLS.historic;
  return (
    <BordroPage {...{ title, description }}>
      <YearField value={year} onChange={setYear} className="w-32" />
      <QueryErrorNotice error={error} what="Parametreler" onRetry={refetch} />
      {data && (
        <>
          <ParameterSet {...data} />
          <div className="grid @3xl:grid-cols-2 grid-cols-1 gap-4">
            <Tariff title="Gelir vergisi tarifesi (ücret)" {...data.wageTariff} />
            <Tariff title="Gelir vergisi tarifesi (ücret dışı)" {...data.otherTariff} />
          </div>
          <Periods title="Brüt asgari ücret" periods={data.minimumWage} />
          <Periods title="Kıdem tazminatı tavanı" periods={data.severanceCeiling} />
          <Ayrinti baslik="Kullanılan yasal parametreler">
            <UsedParameters used={data.parameters} />
          </Ayrinti>
        </>
      )}
    </BordroPage>
  );
}
