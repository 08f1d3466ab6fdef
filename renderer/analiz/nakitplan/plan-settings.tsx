/*
 * Holds the choices behind a cash plan and turns them into what the screen needs: the request for
 * the plan, the parameters of its report and the fields that edit both. The option switches and
 * the typed scenario texts are kept under their own keys, while the chosen loan trial lives in
 * plain component state. On each render the texts and the trial go through parseScenario, and the
 * result feeds both the request and the report, so the two describe the same scenario. A text that
 * does not parse shows its error on its own field.
 */
import { type ReactNode, useState } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { errorMessage } from '#kit/messages/error-text.ts';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import type { ScenarioRequest } from '#shared/contracts/nakitplan/plan.ts';
import { D, decimalText } from '#shared/money/decimal.ts';
import { DEFAULT_PLAN_OPTIONS, type PlanOptions } from '#shared/nakitplan/plan.ts';
import { NEUTRAL_SCENARIO_FORM, parseScenario, type ScenarioForm } from '#shared/nakitplan/scenario-form.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';

/** The plan that the screen asks for; there is no scenario while one of its fields is wrong. */
export interface CurrentPlan extends PlanOptions {
  companyId: string | undefined;
  scenario: ScenarioRequest | null;
}

/**
 * The keys must be names of PlanOptions, because the filter bar reads its values straight from the
 * options. A new switch also needs a line in the bar's onChange, which rebuilds the options key by
 * key and takes anything but true as off, and one in reportParams.
 */
const SWITCHES: readonly (FilterDefinition & { key: keyof PlanOptions })[] = [
  { kind: 'toggle', key: 'includeProbable', label: 'Olası tahsilatlar' },
  { kind: 'toggle', key: 'includeFinancing', label: 'Faiz ve komisyon tahmini' },
  { kind: 'toggle', key: 'includeTaxCalendar', label: 'Vergi takvimi' },
];

interface LoanProps {
  companyId: string | undefined;
  value: string;
  onChange(trialId: string): void;
}

function LoanField({ companyId, value, onChange }: LoanProps) {
  // Without a company the query stays disabled, so the empty id only satisfies the type. The
  // default list keeps the filters below working until data arrives.
  const { data: trials = [], error } = useApiQuery(
    'cashPlan.loanOptions',
    { companyId: companyId ?? '' },
    { enabled: Boolean(companyId) },
  );
  // Trials that cannot be used are left out of the options but not hidden: each is told in the
  // hint as its title and problem, such as "Deneme 1: " and the reason. With none of them the
  // joined text is empty, so the hint falls back to the general sentence.
  const unusable = trials.filter(({ usable }) => !usable).map(({ title, problem }) => `${title}: ${problem}`);
  return (
    <SelectField
      label="Yeni kredi"
      value={value}
      onChange={onChange}
      emptyLabel="Kredi eklenmesin"
      options={trials
        .filter(({ usable }) => usable)
        .map(({ id, title, amountMinor, currency }) => ({
          value: id,
          label: `${title} · ${formatMoneyMinor(amountMinor, currency)}`,
        }))}
      disabled={!companyId}
      error={error && errorMessage(error)}
      hint={
        companyId ? unusable.join(' ') || 'Kayıtlı kredi denemelerinden.' : 'Üst çubuktan bir şirket seçin.'
      }
    />
  );
}

/** The options and the scenario: the plan that they ask for, its report's parameters and their fields. */
export function usePlanSettings(companyId: string | undefined): {
  current: CurrentPlan;
  reportParams: ReportParams | null;
  fields: ReactNode;
} {
  const [options, setOptions] = useKeptEntries<PlanOptions>(
    'analiz.nakit-plani-secenekleri',
    DEFAULT_PLAN_OPTIONS,
  );
  const [typed, setTyped] = useKeptEntries('analiz.nakit-plani', NEUTRAL_SCENARIO_FORM);
  // A trial belongs to its company: with another company it is no longer chosen.
  const [loan, setLoan] = useState({ companyId, trialId: '' });
  // Derived on each render instead of being reset in an effect, so no render pairs the new company
  // with the old trial. A trial chosen under company A reads as empty under B, and is chosen again
  // on return to A unless another choice was made meanwhile.
  const loanTrialId = loan.companyId === companyId ? loan.trialId : '';
  // The trial is spread last, so it replaces whatever the kept texts hold for that key.
  const { value: scenario, errors } = parseScenario({ ...typed, loanTrialId });
  // Gives a text field its value, error and change handler in one spread. The raw text is stored,
  // not the parsed value, so a wrong or half-typed entry stays visible for correction.
  const field = (key: keyof ScenarioForm) => ({
    value: typed[key],
    error: errors[key],
    onChange: (text: string) => setTyped({ ...typed, [key]: text }),
  });
  // The scenario holds fractions while the report takes percentages: 0.07 becomes 7. Decimal
  // arithmetic matters here, since 0.07 * 100 in plain numbers gives 7.000000000000001.
  const percent = (fraction: string) => decimalText(D(fraction).times(100));
  return {
    current: { ...options, companyId, scenario },
    reportParams: scenario && {
      sirket: companyId ?? null,
      olasi: options.includeProbable,
      finansman: options.includeFinancing,
      vergi: options.includeTaxCalendar,
      gecikme: String(scenario.collectionDelayDays),
      oran: percent(scenario.collectionRate),
      kur: percent(scenario.fxShock),
      kredi: scenario.loanTrialId,
    },
    fields: (
      <div className="grid gap-3">
        <FilterBar
          filters={SWITCHES}
          values={{ ...options }}
          onChange={({ includeProbable, includeFinancing, includeTaxCalendar }) =>
            setOptions({
              includeProbable: includeProbable === true,
              includeFinancing: includeFinancing === true,
              includeTaxCalendar: includeTaxCalendar === true,
            })
          }
        />
        <Ayrinti baslik="Senaryo dene" testId="senaryo">
          <div className="grid grid-cols-4 items-start gap-4">
            <TextField
              label="Tahsilat gecikmesi (gün)"
              numeric
              {...field('delay')}
              hint="Bütün tahsilatlar ötelenir."
            />
            <TextField
              label="Gerçekleşme oranı (%)"
              numeric
              {...field('rate')}
              hint="Tahsilatların gelen payı."
            />
            <TextField label="Kur şoku (%)" numeric {...field('fx')} hint="Yalnız TL karşılığını etkiler." />
            <LoanField
              companyId={companyId}
              value={loanTrialId}
              onChange={(trialId) => setLoan({ companyId, trialId })}
            />
          </div>
        </Ayrinti>
      </div>
    ),
  };
}
