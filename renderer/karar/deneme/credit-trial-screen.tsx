/*
 * Lets the user try out a loan: the form's texts become a typed input, the server calculates, and
 * the page shows key figures, the monthly load and the payment plan. TOOL describes the
 * conversions and the call to the shared trial hook, which returns the field bindings and the
 * latest input with its result. Saved trials take the way back through toValues. A result with
 * errors shows those errors in place of figures, chart and tables.
 */
import { todayLocal } from '#kit/fields/today.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { call } from '#renderer/app/api/call.ts';
import {
  MAX_INSTALLMENT_COUNT,
  OFFER_FREQUENCY_LABELS,
  PRINCIPAL_METHOD_LABELS,
} from '#shared/banka/kredi/terms.ts';
import { type CreditTrialInput, creditTrialInputSchema } from '#shared/karar/deneme/inputs.ts';
import type { CreditTrialResult } from '#shared/karar/deneme/results.ts';
import { total } from '#shared/karar/faiz/time-value.ts';
import { column, moneyCell } from '#shared/karar/hesap/output.ts';
import { D } from '#shared/money/decimal.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { labelOptions } from '#shared/text/options.ts';
import {
  convertField,
  fractionToPercentText,
  integerText,
  minorToMoneyText,
  requiredMoney,
  requiredRate,
  textOrNull,
} from '../form/convert.ts';
import {
  CurrencyField,
  DateField,
  MoneyField,
  NoteList,
  NumberField,
  PercentField,
  SelectField,
  TextField,
} from '../form/fields.tsx';
import { type ExportFrame, ResultChart, ResultTable } from '../hesap/sonuc/result-table.tsx';
import { Workbench } from '../hesap/workbench.tsx';
import type { Trial } from './saved-trials.tsx';
import { TRIAL_FIELDS, TrialPage } from './trial-page.tsx';
import { type TrialTool, useTrialForm } from './use-trial-form.ts';

/**
 * Form fields hold text for every input, numbers and dates included; toInput and toValues are the
 * two crossings between text and typed input.
 */
type Values = Record<keyof CreditTrialInput, string>;

/**
 * The hook works from this description alone, so a new input field needs an entry in defaults,
 * toInput and toValues, and a bound control on the page.
 */
const TOOL: TrialTool<Values, CreditTrialInput, CreditTrialResult> = {
  name: 'kredi-denemesi',
  schema: creditTrialInputSchema,
  // Amount and rate start empty so that the user has to enter them. Fee and tax start as zero,
  // because both are required and zero is a valid answer.
  defaults: (currency) => ({
    currency,
    amountMinor: '',
    startDate: todayLocal(),
    annualRate: '',
    termMonths: '12',
    frequency: 'aylik',
    principalMethod: 'esit_taksit',
    upfrontFeeMinor: '0,00',
    taxRate: '0',
    collateralRequirement: '',
  }),
  // Problems are written into errors under the field's name and the conversion goes on, so one
  // attempt can report several fields. The two parse calls differ: they throw on an unknown value,
  // which the select fields do not offer.
  toInput(values, errors) {
    // Recorded without stopping; the empty date still goes into the returned object, so that
    // object counts as valid only when errors stayed empty.
    if (!values.startDate) errors.startDate = 'Başlangıç tarihini seçin.';
    return {
      currency: values.currency,
      amountMinor: requiredMoney(errors, 'amountMinor', values.amountMinor, 'Kredi tutarını yazın.', {
        positive: true,
      }),
      startDate: values.startDate,
      annualRate: requiredRate(errors, 'annualRate', values.annualRate, 'Nominal yıllık faiz oranını yazın.'),
      termMonths: convertField(
        errors,
        'termMonths',
        () => integerText(values.termMonths, 'Vade', 1, MAX_INSTALLMENT_COUNT.value),
        0,
      ),
      frequency: creditTrialInputSchema.shape.frequency.parse(values.frequency),
      principalMethod: creditTrialInputSchema.shape.principalMethod.parse(values.principalMethod),
      upfrontFeeMinor: requiredMoney(
        errors,
        'upfrontFeeMinor',
        values.upfrontFeeMinor,
        'Peşin masrafı yazın; masraf yoksa 0 yazın.',
      ),
      taxRate: requiredRate(
        errors,
        'taxRate',
        values.taxRate,
        'Faiz üzerinden vergi oranını yazın; vergi yoksa 0 yazın.',
      ),
      collateralRequirement: textOrNull(values.collateralRequirement),
    };
  },
  // The reverse of toInput for a saved trial. Currency, date, frequency and method are text
  // already and pass through the spread; the rest is overridden, so a term of 24 becomes "24" and
  // a missing collateral an empty field.
  toValues: (input) => ({
    ...input,
    amountMinor: minorToMoneyText(input.amountMinor),
    annualRate: fractionToPercentText(input.annualRate),
    termMonths: String(input.termMonths),
    upfrontFeeMinor: minorToMoneyText(input.upfrontFeeMinor),
    taxRate: fractionToPercentText(input.taxRate),
    collateralRequirement: input.collateralRequirement ?? '',
  }),
  // The company is not part of the saved terms; it is added at call time, so a reloaded trial is
  // calculated for the company then in scope.
  calculate: (input, companyId) => call('karar.creditTrial', { ...input, companyId }),
  loadedText:
    'Kayıtlı koşullar forma yüklendi. Güncel mevcut ödemelerle yeniden hesaplamak için Hesapla düğmesine basın.',
};

/**
 * Stored inputs are checked again here because they may not fit the schema. In that case data is
 * undefined and the placeholder appears instead of an exception that would break the list.
 */
function summary({ inputs }: Trial): string {
  const input = creditTrialInputSchema.safeParse(inputs).data;
  return input
    ? `${formatMoneyMinor(input.amountMinor, input.currency)} · ${input.termMonths} ay · yıllık faiz ${formatPercent(input.annualRate, 2)} · ${OFFER_FREQUENCY_LABELS[input.frequency]}`
    : EMPTY_VALUE;
}

const TITLE = 'Kredi Denemesi';
/**
 * The columns that can be added up. The outstanding principal is a balance after each instalment,
 * so its sum would mean nothing and it gets no total.
 */
const SUMMED = ['principal', 'interest', 'tax', 'total'] as const;
const PLAN_COLUMNS = [
  column('seqNo', 'Taksit', 'tamsayi'),
  column('dueDate', 'Vade', 'tarih'),
  column('principal', 'Anapara'),
  column('interest', 'Faiz'),
  column('tax', 'Faiz vergisi'),
  column('total', 'Taksit tutarı'),
  column('outstandingAfter', 'Kalan anapara'),
];
/**
 * The keys are field names of the monthly load rows. Chart and table both build on this list, so a
 * series added here appears in both.
 */
const LOAD_SERIES = [
  { key: 'existing', label: 'Mevcut ödemeler' },
  { key: 'trial', label: 'Deneme taksiti' },
  { key: 'combined', label: 'Birleşik yük' },
];

/**
 * Takes the result apart and passes the remaining props on unchanged as the frame of both tables.
 * The chart does not receive them.
 */
function PlanAndLoad({
  result: { rows, load, loadNotes, notes, currency },
  ...frame
}: ExportFrame & { result: CreditTrialResult }) {
  // Adds up each summed column over all rows with decimals, not floating-point numbers, and turns
  // the sum into a money cell. Two rows with interest 30 and 20 give an interest total of 50. The
  // object's keys match the plan's columns.
  const totals = Object.fromEntries(
    SUMMED.map((key) => [key, moneyCell(total(rows.map((row) => D(row[key]))))]),
  );
  // Replaces the month with its display text and removes the partial flag from the row. A month
  // whose existing payments are partly known gets " (kısmi)" after its name, in chart and table
  // alike.
  const months = load.map(({ month, existingPartial, ...amounts }) => ({
    ...amounts,
    month: `${formatMonth(month)}${existingPartial ? ' (kısmi)' : ''}`,
  }));
  return (
    <>
      <ResultChart
        chart={{
          key: 'yuk',
          title: 'Aylık ödeme yükü',
          type: 'line',
          xKey: 'month',
          valueFormat: 'money',
          series: LOAD_SERIES,
          data: months,
          currency,
        }}
      />
      <ResultTable
        {...frame}
        table={{
          key: 'deneme-yuk',
          title: 'Aylara göre yük',
          note: loadNotes.join(' '),
          columns: [
            column('month', 'Ay', 'metin'),
            ...LOAD_SERIES.map(({ key, label }) => column(key, label)),
          ],
          rows: months,
          totals: null,
          currency,
        }}
      />
      <ResultTable
        {...frame}
        table={{
          key: 'deneme-plan',
          title: 'Ödeme planı',
          note: null,
          columns: PLAN_COLUMNS,
          rows,
          totals,
          currency,
        }}
      />
      <NoteList notes={notes} />
    </>
  );
}

/**
 * Pairs of result field and card title; the fields are read as money in the result's currency.
 */
const FIGURES = [
  ['cost', 'Toplam maliyet'],
  ['total', 'Toplam ödeme (masraf dahil)'],
  ['interest', 'Toplam faiz'],
  ['tax', 'Faiz vergisi'],
] as const;

/**
 * Connects the hook to the page frame, the workbench and the result. The saved trial is built from
 * shown.input, the terms that were calculated, so later edits in the form do not slip into it.
 * Without a shown result there is nothing to save.
 */
export function KrediDenemesiPage() {
  const {
    scope,
    values: { currency },
    shown,
    bind,
    load,
    bench,
  } = useTrialForm(TOOL);
  // Undefined until something has been calculated, so the figures and the plan below both test for
  // it first.
  const result = shown?.result;
  return (
    <TrialPage
      title={TITLE}
      description="Düşündüğünüz kredinin planını ve şirketin mevcut ödemelerine ekleyeceği aylık yükü görün."
      tool="kredi_denemesi"
      trial={shown && { tool: 'kredi_denemesi', inputs: shown.input }}
      stale={bench.stale}
      savedText="Deneme kaydedildi. Gerçek bir kredi oluşturulmadı."
      headline={{ key: 'cost', label: 'Toplam maliyet' }}
      summary={summary}
      onLoad={load}
    >
      <Workbench
        {...bench}
        emptyText="Kredinin koşullarını yazıp Hesapla’ya basın."
        fields={
          <div className={TRIAL_FIELDS}>
            <CurrencyField required {...bind('currency')} />
            <MoneyField required label="Kredi tutarı" currency={currency} {...bind('amountMinor')} />
            <PercentField required label="Nominal yıllık faiz" {...bind('annualRate')} />
            <NumberField required label="Vade (ay)" {...bind('termMonths')} />
            <SelectField
              required
              label="Ödeme sıklığı"
              options={labelOptions(OFFER_FREQUENCY_LABELS)}
              {...bind('frequency')}
            />
            <SelectField
              required
              label="Anapara yöntemi"
              options={labelOptions(PRINCIPAL_METHOD_LABELS)}
              {...bind('principalMethod')}
            />
            <MoneyField required label="Peşin masraf" currency={currency} {...bind('upfrontFeeMinor')} />
            <PercentField
              required
              label="Faiz üzerinden vergi"
              hint="BSMV ve KKDF toplamı. Konutu olmayanın konut kredisinde BSMV yoktur."
              {...bind('taxRate')}
            />
            <DateField required label="Başlangıç tarihi" {...bind('startDate')} />
            <TextField
              label="İstenen teminat"
              hint="Kayıtla saklanır; hesabı etkilemez."
              {...bind('collateralRequirement')}
            />
          </div>
        }
        figures={
          result &&
          (result.errors.length ? (
            <NoteList tone="danger" notes={result.errors} />
          ) : (
            FIGURES.map(([key, label]) => (
              <KpiCard
                key={key}
                title={label}
                value={result[key]}
                format="money"
                currency={result.currency}
              />
            ))
          ))
        }
      />
      {result && !result.errors.length && (
        <PlanAndLoad
          result={result}
          pageTitle={TITLE}
          scopeText={scope.companyLabel}
          companyId={scope.companyId}
        />
      )}
    </TrialPage>
  );
}
