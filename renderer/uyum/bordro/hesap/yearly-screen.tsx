/*
 * Calculates a year of payroll and shows it as totals, a line chart and a table by month. The
 * form's input goes through `compute`, which calls the server and gathers the monthly warnings for
 * the whole answer. The result component then adds a name and a bracket marker to each month, and
 * the chart and the table both draw on those enriched rows. Month numbers count from 1 in the
 * raise options and in the bracket changes, but from 0 in the bonus list.
 */
import { ChartCard } from '#kit/charts/chart-card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { MoneyField, PercentField } from '#kit/fields/typed-fields.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { PAYROLL_FIELD_LABELS, type PayrollDto, YEARLY_TOTAL_LABELS } from '#shared/bordro/ucret/results.ts';
import type { CalculationOf } from '#shared/contracts/bordro/inputs.ts';
import { MONTH_NAMES } from '#shared/text/dates.ts';
import { readDecimal } from '#shared/text/display.ts';
import { call } from '../../../app/api/call.ts';
import { CalculatorPage } from '../cerceve/calculator-page.tsx';
import { bind, EmployeeFields, YearField } from '../cerceve/fields.tsx';
import { Totals } from '../cerceve/result-card.tsx';
import { useCalculator } from '../cerceve/use-calculator.ts';
import { YEARLY_FORM } from '../formlar/wages.ts';
import { PAYROLL_TOOLS } from '../tools.ts';

/**
 * The value is assigned before January is cut off, so February keeps "2" rather than becoming "1".
 * January is left out because the form's gross wage is already the January wage.
 */
const RAISE_MONTHS = MONTH_NAMES.map((label, index) => ({ value: String(index + 1), label })).slice(1);
const CHARTED = ['net', 'payableTax', 'employerCost'] as const;
/**
 * The order matters: columns after the third are marked `givesWay`, so gross total, net and
 * employer cost are not, and the rest from `payableTax` on are. Moving a field changes that as
 * well as its place.
 */
const LISTED = [
  'grossTotal',
  'net',
  'employerCost',
  'payableTax',
  'cumulativeAfter',
  'sgkEmployee',
  'unemploymentEmployee',
  'minimumWageExemption',
  'payableStamp',
] as const;

type Month = PayrollDto & { name: string; bracketChanged: boolean };
const column = columnsOf<Month>();
/**
 * The month column works on the period but displays and exports the name, and its custom cell adds
 * a badge where the bracket changes. That cell must come after the spread, otherwise the one from
 * `column.text` could replace it.
 */
const COLUMNS = [
  {
    ...column.text('Ay', ({ period }) => period, { alwaysShown: true, exportValue: ({ name }) => name }),
    cell: ({ name, bracketChanged }: Month) => (
      <>
        {name} {bracketChanged && <StatusBadge tone="info" label="Dilim geçişi" />}
      </>
    ),
  },
  ...LISTED.map((field, index) =>
    column.figure(PAYROLL_FIELD_LABELS[field], (month) => month[field], { givesWay: index > 2 }),
  ),
  column.percent('Vergi dilimi', ({ marginalRate }) => marginalRate.value, { givesWay: true }),
];

async function compute({ input }: CalculationOf<'yillik'>) {
  const year = await call('bordro.yillik', input);
  // The same warning can come back for several months. The set keeps one copy of each text in
  // order of first appearance, so a text repeated in twelve months is shown once. `warnings` is
  // placed at the top level of the answer, beside the year's own fields.
  return { ...year, warnings: [...new Set(year.months.flatMap(({ warnings }) => warnings))] };
}

function YearlyResult({ year, totals, months, bracketChangeMonths }: Awaited<ReturnType<typeof compute>>) {
  // Names are matched by position, so `months` has to start at January and stay in order; the
  // period stands in if there is no name. `bracketChangeMonths` counts from 1: index 6 is July and
  // is looked up as 7. In the chart data below, a figure that can't be read becomes null, while a
  // real zero stays 0.
  const rows = months.map((month, index) => ({
    ...month,
    name: MONTH_NAMES[index] ?? month.period,
    bracketChanged: bracketChangeMonths.includes(index + 1),
  }));
  return (
    <>
      <Totals labels={YEARLY_TOTAL_LABELS} totals={totals} />
      <ChartCard
        title="Aylara göre seyir"
        type="line"
        xKey="name"
        valueFormat="money"
        series={CHARTED.map((key) => ({ key, label: PAYROLL_FIELD_LABELS[key] }))}
        data={rows.map((month) => ({
          name: month.name,
          ...Object.fromEntries(
            CHARTED.map((key) => [key, readDecimal(month[key].value)?.toNumber() ?? null]),
          ),
        }))}
      />
      <DataTable
        caption="Aylara göre bordro"
        storageKey="uyum.bordro-yillik"
        exportScope={String(year)}
        data={rows}
        columns={COLUMNS}
        getRowId={({ period }) => period}
      />
    </>
  );
}

export function YearlyPayrollPage() {
  const form = useCalculator(YEARLY_FORM, compute);
  // The bonuses are one array with January at 0, unlike the other fields, so they are wired by
  // hand instead of through `bind`. An edit copies the array with one entry replaced, and `with`
  // needs that index to exist. The errors use the same count: January's is `bonus0`, December's
  // `bonus11`.
  const { bonuses } = form.values;
  return (
    <CalculatorPage
      stacked
      tool={PAYROLL_TOOLS.yearly}
      explainer="Brüt ücret aynı kalsa da net ücret yıl içinde değişir: biriken matrah üst vergi dilimine geçer. Bu hesap on iki ayı sırayla yapar; zammın ve ikramiyenin nete ve işveren maliyetine etkisini gösterir."
      calculator={form}
      result={(answer) => <YearlyResult {...answer} />}
    >
      <YearField {...bind(form, 'year')} />
      <MoneyField label="Ocak ayı brüt ücreti" required {...bind(form, 'gross')} />
      <SelectField
        label="Zam ayı"
        emptyLabel="Zam yok"
        options={RAISE_MONTHS}
        {...bind(form, 'raiseMonth')}
      />
      <PercentField label="Zam oranı" {...bind(form, 'raiseRate')} />
      <MoneyField
        label="Kümülatif matrah"
        hint="Ocak’tan önceki; çoğunlukla boştur."
        {...bind(form, 'cumulative')}
      />
      <MoneyField
        label="Devreden ek ödemeler"
        hint="Geçen Aralık’ta prim tavanını aşan ikramiye."
        {...bind(form, 'carried')}
      />
      <MoneyField
        label="Aylık istisna ödemeler"
        hint="Yemeğin istisna kısmı; yol bedeli yalnız kart ya da biletle verilirse."
        {...bind(form, 'exempt')}
      />
      <EmployeeFields form={form} />
      <fieldset className="col-span-full">
        <legend className="font-medium text-muted text-sm">Brüt ikramiyeler</legend>
        <div className="grid @2xl:grid-cols-6 grid-cols-3 items-start gap-3 pt-2">
          {MONTH_NAMES.map((name, index) => (
            <MoneyField
              key={name}
              label={name}
              value={bonuses[index] ?? ''}
              error={form.errors[`bonus${index}`]}
              onChange={(text) => form.set({ bonuses: bonuses.with(index, text) })}
            />
          ))}
        </div>
      </fieldset>
    </CalculatorPage>
  );
}
