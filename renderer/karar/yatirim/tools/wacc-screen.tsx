/*
 * Defines the screen for the weighted average cost of capital, from the cost of equity, the cost
 * of debt and the capital structure. The structure is entered either as two amounts or as a target
 * debt weight; the same mode value decides which fields are drawn, which are read and which an
 * outside figure can fill. The feasibility screen can take the headline of a case saved here as
 * its target return.
 */
import { YATIRIM_WACC_ORNEK } from '#shared/karar/yatirim/analysis/samples.ts';
import {
  BETA_TYPE_LABELS,
  BETA_TYPES,
  STRUCTURE_MODE_LABELS,
  STRUCTURE_MODES,
} from '#shared/karar/yatirim/kinds.ts';
import type { DetailsProps, ToolDefinition, ToolForm } from '../frame/definition.ts';
import { CURRENCY, FieldGroup, REQUIRED } from '../frame/fields.tsx';
import { ToolPage } from '../frame/tool-page.tsx';
import { amount, decimalText, pct } from '../frame/values.ts';
import { ResultChart } from '../views/result-chart.tsx';
import { ResultTables } from '../views/result-table.tsx';

function WaccForm({ form }: { form: ToolForm }) {
  // Any mode other than 'tutar' shows the debt weight. The entries of the unused structure
  // evaluate to false in the field list, which keeps the order of the remaining fields fixed.
  const byAmounts = form.values.structureMode === 'tutar';
  return (
    <>
      <FieldGroup
        form={form}
        title="Özkaynak maliyeti"
        fields={[
          ['riskFreeRate', 'Risksiz faiz oranı', 'yuzde', REQUIRED],
          ['equityRiskPremium', 'Piyasa risk primi', 'yuzde', REQUIRED],
          ['beta', 'Beta', 'sayi', REQUIRED],
          ['betaType', 'Betanın türü', { labels: BETA_TYPE_LABELS }],
          ['countryRiskPremium', 'Ülke risk primi', 'yuzde'],
          [
            'costOfEquityOverride',
            'Elle özkaynak maliyeti',
            'yuzde',
            { hint: 'Yazılırsa CAPM’in yerine geçer.' },
          ],
        ]}
      />
      <FieldGroup
        form={form}
        title="Borç ve sermaye yapısı"
        fields={[
          ['costOfDebt', 'Borç maliyeti', 'yuzde', { required: true, hint: 'Vergi öncesi.' }],
          ['taxRate', 'Vergi oranı', 'yuzde', REQUIRED],
          ['structureMode', 'Ağırlıklar', { labels: STRUCTURE_MODE_LABELS }],
          CURRENCY,
          byAmounts && ['equity', 'Özkaynak değeri', 'para', REQUIRED],
          byAmounts && ['debt', 'Borç değeri', 'para', REQUIRED],
          !byAmounts && ['debtWeight', 'Hedef borç ağırlığı', 'yuzde', REQUIRED],
        ]}
      />
    </>
  );
}

/**
 * The chart sets each component's own cost beside its contribution to the total: a 30% cost at a
 * 60% weight contributes 18 points.
 */
const WaccDetails = ({ result }: DetailsProps<'wacc'>) => (
  <>
    <ResultTables result={result} />
    <ResultChart
      type="bar"
      title="Maliyetler ve WACC’a katkıları"
      valueFormat="percent"
      rows={result.components}
      placeOf={({ label }) => label}
      series={[
        ['cost', 'Maliyet'],
        ['contribution', 'Katkı'],
      ]}
    />
  </>
);

/**
 * The defaults repeat the fallbacks passed to `read.choice` below, so an untouched form and an
 * unreadable choice lead to the same mode.
 */
const tool: ToolDefinition<'wacc'> = {
  kind: 'wacc',
  explain:
    'Ortakların ve borç verenlerin beklediği getirinin, sermaye içindeki paylarıyla ağırlıklı ortalamasını bulur. Bu oran DCF’te iskonto oranı, fizibilitede hedef getiri olarak kullanılır. Ağırlıklar için varsa piyasa değerlerini yazın.',
  defaults: { betaType: 'kaldiracli', structureMode: 'tutar' },
  sample: YATIRIM_WACC_ORNEK,
  // Equity and debt are stored in minor units and shown through `amount`; beta is a plain number,
  // so it goes through `decimalText` and not through `pct` like the rates.
  valuesFrom: (input) => ({
    riskFreeRate: pct(input.riskFreeRate),
    equityRiskPremium: pct(input.equityRiskPremium),
    countryRiskPremium: pct(input.countryRiskPremium),
    beta: decimalText(input.beta),
    betaType: input.betaType,
    costOfEquityOverride: pct(input.costOfEquityOverride),
    costOfDebt: pct(input.costOfDebt),
    taxRate: pct(input.taxRate),
    structureMode: input.structureMode,
    equity: amount(input.equityMinor),
    debt: amount(input.debtMinor),
    debtWeight: pct(input.debtWeight),
  }),
  toAnalysis(read, common) {
    const structureMode = read.choice('structureMode', STRUCTURE_MODES, 'tutar');
    // Amounts and weight are each required within their own mode, so reading both sides would
    // report fields the user can't see. The input carries only the keys of the chosen structure.
    const structure =
      structureMode === 'tutar'
        ? {
            equityMinor: read.requiredMoney('equity', 'Özkaynak değerini yazın.'),
            debtMinor: read.requiredMoney('debt', 'Borç değerini yazın (yoksa 0).'),
          }
        : { debtWeight: read.requiredRate('debtWeight', 'Hedef borç ağırlığını yazın.') };
    // Country risk premium and the manual cost of equity are the two optional rates; the others
    // are reported when blank. The beta fields are read even when a manual cost of equity is
    // given.
    const input = {
      ...common,
      ...structure,
      structureMode,
      riskFreeRate: read.requiredRate('riskFreeRate', 'Risksiz faiz oranını yazın.'),
      equityRiskPremium: read.requiredRate('equityRiskPremium', 'Piyasa risk primini yazın.'),
      countryRiskPremium: read.rate('countryRiskPremium'),
      beta: read.requiredNumber('beta', 'Betayı yazın (örneğin 1,1).'),
      betaType: read.choice('betaType', BETA_TYPES, 'kaldiracli'),
      costOfEquityOverride: read.rate('costOfEquityOverride'),
      costOfDebt: read.requiredRate('costOfDebt', 'Borç maliyetini yazın.'),
      taxRate: read.requiredRate('taxRate', 'Vergi oranını yazın.'),
    };
    return { kind: 'wacc', input };
  },
  // Maps the name of an outside figure to the field that takes it. `also` names the structure mode
  // the figure needs: equity and debt amounts belong to 'tutar', a debt weight to 'oran', and
  // without that mode the field would be neither drawn nor read. Both tax figures share one field.
  targets: () => ({
    taxRate: { field: 'taxRate' },
    reducedTaxRate: { field: 'taxRate' },
    equity: { field: 'equity', also: { structureMode: 'tutar' } },
    financialDebt: { field: 'debt', also: { structureMode: 'tutar' } },
    debtWeight: { field: 'debtWeight', also: { structureMode: 'oran' } },
  }),
  Form: WaccForm,
  Details: WaccDetails,
};

export const WaccPage = () => <ToolPage tool={tool} />;
