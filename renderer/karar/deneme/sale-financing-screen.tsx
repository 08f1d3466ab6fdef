/*
 * Shows the screen that works out what it costs to finance a sale until it is collected. TOOL
 * tells `useTrialForm` how to turn the typed texts into a request and back; the hook returns the
 * field bindings, the last result and the state for Workbench. Calculating goes through
 * `TOOL.toInput` to the `karar.saleFinancing` call, and the result comes back as `shown`.
 * TrialPage wraps the form, saves the calculated input and hands a saved trial's inputs to `load`.
 */
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { call } from '#renderer/app/api/call.ts';
import { type SaleFinancingInput, saleFinancingInputSchema } from '#shared/karar/deneme/inputs.ts';
import type { SaleFinancingResult } from '#shared/karar/deneme/results.ts';
import { MAX_FINANCING_DAYS } from '#shared/karar/deneme/sale-financing.ts';
import { EMPTY_VALUE, formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import {
  convertField,
  fractionToPercentText,
  integerText,
  minorToMoneyText,
  requiredMoney,
  requiredRate,
} from '../form/convert.ts';
import {
  CurrencyField,
  MoneyField,
  NoteList,
  NumberField,
  PercentField,
  SelectField,
} from '../form/fields.tsx';
import { dayBasisField } from '../hesap/araclar/shared.ts';
import { Workbench } from '../hesap/workbench.tsx';
import type { Trial } from './saved-trials.tsx';
import { TRIAL_FIELDS, TrialPage } from './trial-page.tsx';
import { type TrialTool, useTrialForm } from './use-trial-form.ts';

/**
 * Each input field as the text in its box, under the input's own name, so that `bind` and the
 * error messages use the same keys.
 */
type Values = Record<keyof SaleFinancingInput, string>;

/**
 * By the formulas in FIGURES this gives interest of 1.000.000 × 0,36 × 30 ÷ 360 = 30.000,
 * financing of 30.000 + 5.000 = 35.000 and a remaining profit of 1.200.000 − 1.000.000 − 35.000 =
 * 165.000.
 */
const EXAMPLE: Values = {
  currency: 'TRY',
  saleAmountMinor: '1.200.000,00',
  costMinor: '1.000.000,00',
  annualRate: '36',
  days: '30',
  dayBasis: '360',
  extraFeeMinor: '5.000,00',
};

const TOOL: TrialTool<Values, SaleFinancingInput, SaleFinancingResult> = {
  name: 'satis-finansmani',
  schema: saleFinancingInputSchema,
  // The extra cost is required, so it starts at 0,00 instead of blank; the amounts and the rate
  // have to be typed.
  defaults: (currency) => ({
    currency,
    saleAmountMinor: '',
    costMinor: '',
    annualRate: '',
    days: '30',
    dayBasis: '360',
    extraFeeMinor: '0,00',
  }),
  // Reads each field even after one has failed, so that all messages show at once. A failed field
  // still gets a value, such as 0 for the days, so the returned input counts only while `errors`
  // is empty. Day basis text other than 365 is read as 360.
  toInput: (values, errors) => ({
    currency: values.currency,
    saleAmountMinor: requiredMoney(
      errors,
      'saleAmountMinor',
      values.saleAmountMinor,
      'Satış tutarını yazın.',
    ),
    costMinor: requiredMoney(errors, 'costMinor', values.costMinor, 'Finanse edilen satış maliyetini yazın.'),
    annualRate: requiredRate(errors, 'annualRate', values.annualRate, 'Yıllık faiz oranını yazın.'),
    days: convertField(
      errors,
      'days',
      () => integerText(values.days, 'Gün sayısı', 0, MAX_FINANCING_DAYS.value),
      0,
    ),
    dayBasis: values.dayBasis === '365' ? 365 : 360,
    extraFeeMinor: requiredMoney(
      errors,
      'extraFeeMinor',
      values.extraFeeMinor,
      'Ek masrafı yazın; masraf yoksa 0 yazın.',
    ),
  }),
  // The way back from `toInput`, for loading a saved trial: the rate is stored as a fraction, so
  // 0.36 becomes 36 again.
  toValues: (input) => ({
    currency: input.currency,
    saleAmountMinor: minorToMoneyText(input.saleAmountMinor),
    costMinor: minorToMoneyText(input.costMinor),
    annualRate: fractionToPercentText(input.annualRate),
    days: String(input.days),
    dayBasis: String(input.dayBasis),
    extraFeeMinor: minorToMoneyText(input.extraFeeMinor),
  }),
  // The company is added only here, so the input that is later saved holds just the conditions.
  calculate: (input, companyId) => call('karar.saleFinancing', { ...input, companyId }),
  loadedText: 'Kayıtlı koşullar forma yüklendi.',
};

/**
 * Saved inputs are checked against the schema, and ones that don't fit give the empty mark instead
 * of breaking the list.
 */
function summary({ inputs }: Trial): string {
  const input = saleFinancingInputSchema.safeParse(inputs).data;
  if (!input) return EMPTY_VALUE;
  const money = (minor: number) => formatMoneyMinor(minor, input.currency);
  return `Satış ${money(input.saleAmountMinor)} · maliyet ${money(input.costMinor)} · ${input.days} gün · yıllık faiz ${formatPercent(input.annualRate, 2)} · ${input.dayBasis} gün esası`;
}

const FIGURES = [
  ['remainingProfit', 'Kalan kazanç', 'Satış − maliyet − finansman.'],
  ['financing', 'Toplam finansman maliyeti', 'Faiz + ek masraf.'],
  ['interest', 'Faiz', 'Maliyet × yıllık oran × gün ÷ gün esası.'],
] as const;

export function SatisFinansmanPage() {
  const {
    values: { currency },
    shown,
    bind,
    fill,
    load,
    bench,
  } = useTrialForm(TOOL);
  // Undefined until a calculation succeeds, and again after a clear, an example, a load or a
  // change of company, which removes the figures and notes.
  const result = shown?.result;
  // The trial is built from `shown.input`, so edits after the calculation don't get into what is
  // saved. A result with errors shows these in place of the cards, while its notes appear below in
  // both cases.
  return (
    <TrialPage
      title="Satış Finansman Maliyeti"
      description="Vadeli bir satışı tahsilata kadar finanse etmenin maliyetini ve kalan kazancı görün."
      tool="satis_finansman"
      trial={shown && { tool: 'satis_finansman', inputs: shown.input }}
      stale={bench.stale}
      savedText="Deneme kaydedildi. Satış veya tahsilat kaydı oluşturulmadı."
      headline={{ key: 'remainingProfit', label: 'Kalan kazanç' }}
      summary={summary}
      onLoad={load}
    >
      <Workbench
        {...bench}
        onExample={() => fill(EXAMPLE)}
        emptyText="Satışın koşullarını yazıp Hesapla’ya basın."
        fields={
          <div className={TRIAL_FIELDS}>
            <CurrencyField required {...bind('currency')} />
            <MoneyField required label="Satış tutarı" currency={currency} {...bind('saleAmountMinor')} />
            <MoneyField
              required
              label="Satış maliyeti"
              hint="Faiz bu tutara işler."
              currency={currency}
              {...bind('costMinor')}
            />
            <PercentField required label="Yıllık faiz oranı" {...bind('annualRate')} />
            <NumberField required label="Tahsilata kadar gün" {...bind('days')} />
            <SelectField
              required
              label="Gün esası"
              options={dayBasisField.options ?? []}
              {...bind('dayBasis')}
            />
            <MoneyField required label="Ek masraf" currency={currency} {...bind('extraFeeMinor')} />
          </div>
        }
        figures={
          result &&
          (result.errors.length ? (
            <NoteList tone="danger" notes={result.errors} />
          ) : (
            FIGURES.map(([key, label, formula]) => (
              <KpiCard
                key={key}
                title={label}
                subtitle={formula}
                value={result[key]}
                format="money"
                currency={result.currency}
              />
            ))
          ))
        }
      />
      {result && <NoteList notes={result.notes} />}
    </TrialPage>
  );
}
