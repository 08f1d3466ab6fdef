/*
 * Shows a calculated feasibility result in three tabs: cash flows, scenarios and sensitivity. The
 * flows come from the result already at hand, while the other two tabs send the calculated input
 * to their own queries. The sensitivity tab can also take its input from the form as it stands
 * now, without recalculating the main result. It then remembers which calculation it was asked
 * after, so a new calculation replaces it, and warns when the project figures differ from those of
 * the result card.
 */
import { useState } from 'react';
import { FactList } from '#kit/fields/fact-list.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { DraftOfKind } from '#shared/karar/yatirim/analysis/inputs.ts';
import {
  breakEvenTable,
  flowTable,
  npvMatrix,
  scenarioTable,
} from '#shared/karar/yatirim/document/tables.ts';
import { percentText } from '#shared/karar/yatirim/figures.ts';
import { FEASIBILITY_VARIABLE_LABELS } from '#shared/karar/yatirim/kinds.ts';
import { NoteList, Notice, TabBar } from '../../form/fields.tsx';
import type { DetailsProps } from '../frame/definition.ts';
import { FieldGroup } from '../frame/fields.tsx';
import { keyOf } from '../frame/values.ts';
import { HeatTable } from '../views/heat-table.tsx';
import { FigureValue, RiskLine } from '../views/result-card.tsx';
import { ResultChart } from '../views/result-chart.tsx';
import { ResultTableCard } from '../views/result-table.tsx';
import { TornadoChart } from '../views/span-charts.tsx';
import { feasibilityValuesFrom } from './fizibilite-values.ts';

type Props = DetailsProps<'fizibilite'>;
type Input = DraftOfKind<'fizibilite'>;

const Waiting = () => <p className="text-muted text-sm">Hesaplanıyor…</p>;

function Flows({ result }: Pick<Props, 'result'>) {
  const { rows, profile, currency, totals, mode } = result;
  // The four other totals go through this too, so they must have the same type as `totals.net`.
  const shown = (figure: typeof totals.net) => <FigureValue figure={figure} currency={currency} />;
  // False unless the mode is 'kalem'. Spreading false adds nothing, so in the other case the list
  // holds just the net total.
  const items = mode === 'kalem' && {
    'Toplam yatırım': shown(totals.investment),
    'Toplam gelir': shown(totals.revenue),
    'Toplam gider': shown(totals.operatingCost),
    'Toplam vergi': shown(totals.tax),
  };
  return (
    <>
      <ResultTableCard table={flowTable(result)} currency={currency}>
        <div className="justify-self-end">
          <FactList items={{ ...items, 'Net akışların toplamı': shown(totals.net) }} />
        </div>
      </ResultTableCard>
      <div className="grid @3xl:grid-cols-2 grid-cols-1 gap-4">
        <ResultChart
          type="line"
          title="Kümülatif akış"
          {...{ rows, currency }}
          placeOf={({ period }) => period}
          series={[
            ['cumulative', 'Kümülatif'],
            ['discountedCumulative', 'İskontolu kümülatif'],
          ]}
        />
        <ResultChart
          type="line"
          title="İskonto oranına göre NBD"
          rows={profile}
          currency={currency}
          placeOf={({ rate }) => percentText(rate, 1)}
          series={[['npv', 'NBD']]}
        />
      </div>
    </>
  );
}

function Scenarios({ input }: Pick<Props, 'input'>) {
  // One filled scenario is enough, the bad or the good one.
  const entered = Boolean(input.scenario?.kotu || input.scenario?.iyi);
  // Hooks must run in the same order on each render, so the query comes before the early return
  // and `enabled` keeps it from being sent when there is nothing to compare.
  const { data, error, refetch } = useApiQuery('yatirim.senaryo', { input }, { enabled: entered });
  if (!entered)
    return (
      <Notice>
        Formun Senaryolar bölümüne kötü veya iyi senaryonun değişimlerini yazıp yeniden hesaplayın.
      </Notice>
    );
  // Checked before the missing data, because a failed request may have no data either and would
  // otherwise stay on the waiting text.
  if (error) return <QueryErrorNotice error={error} what="Senaryo karşılaştırması" onRetry={refetch} />;
  if (!data) return <Waiting />;
  // These are errors the calculation itself reports in a successful answer, unlike the failed
  // request above. They take the place of the table.
  if (data.errors.length) return <NoteList tone="danger" notes={data.errors} />;
  // Scenario labels become the keys of the fact list, so they need to differ; of two equal labels
  // only the last description would remain.
  const descriptions = Object.fromEntries(
    data.scenarios.map(({ label, description }) => [label, description]),
  );
  return (
    <ResultTableCard table={scenarioTable(data)} currency={data.currency}>
      <FactList
        items={{
          ...descriptions,
          'Beklenen NBD': (
            <div className="flex">
              <FigureValue figure={data.expectedNpv} currency={data.currency} />
            </div>
          ),
        }}
      />
      <NoteList tone="warning" notes={data.notes} />
    </ResultTableCard>
  );
}

function SensitivityViews({ input }: Pick<Props, 'input'>) {
  const { data, error, refetch } = useApiQuery('yatirim.hassasiyet', { input });
  if (error) return <QueryErrorNotice error={error} what="Hassasiyet analizi" onRetry={refetch} />;
  if (!data) return <Waiting />;
  const { tornado, matrix, breakEven, discountThreshold, currency } = data;
  // Unlike in Scenarios, errors do not end the view. Tornado, matrix and break-even table are each
  // shown if present, so one part that can't be calculated leaves the others visible.
  return (
    <>
      <NoteList tone="danger" notes={data.errors} />
      {tornado && <TornadoChart tornado={tornado} currency={currency} />}
      {tornado && <NoteList notes={tornado.critical} />}
      {matrix && <HeatTable matrix={npvMatrix(matrix)} currency={currency} />}
      {breakEven && (
        <ResultTableCard table={breakEvenTable(breakEven)} currency={currency}>
          <p className="text-sm">{discountThreshold.note}</p>
          <RiskLine {...breakEven.risk} />
        </ResultTableCard>
      )}
    </>
  );
}

/** What bears on the net present value, in the words of the form. */
const projectKey = (input: Input) =>
  keyOf({
    ...feasibilityValuesFrom({ ...input, scenario: null, sensitivity: null }),
    currency: input.currency,
  });

const VARIABLES = { labels: FEASIBILITY_VARIABLE_LABELS };

function Sensitivity({ input: calculated, form }: Omit<Props, 'result'>) {
  // `input` is what the query gets, `after` is the calculated input that was on display when the
  // user asked, and `sameProject` is the comparison made at that moment.
  const [asked, setAsked] = useState<{ input: Input; after: Input; sameProject: boolean } | null>(null);
  const [sameAxes, setSameAxes] = useState(false);
  // Compared by identity, not by content. A new calculation brings another input object, so the
  // earlier request stops counting at once and the views return to the calculated input, with no
  // effect needed to reset the state.
  const current = asked?.after === calculated ? asked : null;

  function ask() {
    // Converts the form as it is now, which can hold edits made after the last calculation.
    // Without a feasibility analysis to work with, the views stay as they are.
    const analysis = form.convert();
    if (analysis?.kind !== 'fizibilite') return;
    const { input } = analysis;
    const same = input.sensitivity?.matrixX === input.sensitivity?.matrixY;
    // Set on each request, so a later one with two different axes clears the message. With equal
    // axes the request ends here and the previous sensitivity stays on screen.
    setSameAxes(same);
    // projectKey leaves out scenarios and sensitivity settings. Changing only the matrix axes
    // therefore keeps `sameProject` true and shows no warning, while a changed currency makes it
    // false.
    if (!same)
      setAsked({ input, after: calculated, sameProject: projectKey(input) === projectKey(calculated) });
  }

  // The axis message goes into a copy of the form's errors, so it shows beside the field without
  // altering the form's own state. The warning tests for false exactly, because with no current
  // request the value is undefined and the views belong to the result card anyway.
  return (
    <>
      <FieldGroup
        title="Hassasiyet ayarları"
        form={
          sameAxes ? { ...form, errors: { ...form.errors, matrixY: 'İki farklı değişken seçin.' } } : form
        }
        fields={[
          ['tornadoChange', 'Tornado değişimi', 'yuzde'],
          ['matrixX', 'Matrisin sütunları', VARIABLES],
          ['matrixY', 'Matrisin satırları', VARIABLES],
        ]}
      >
        <Button variant="outline" size="sm" className="justify-self-start" onClick={ask}>
          Hassasiyeti yeniden hesapla
        </Button>
      </FieldGroup>
      {current?.sameProject === false && (
        <Notice tone="warning">
          Bu hassasiyet, sonuç kartındakinden farklı girdilere aittir. İkisini eşitlemek için Hesapla
          düğmesine basın.
        </Notice>
      )}
      <SensitivityViews input={current?.input ?? calculated} />
    </>
  );
}

const TABS = [
  { value: 'akis', label: 'Nakit akışı' },
  { value: 'senaryo', label: 'Senaryolar' },
  { value: 'hassasiyet', label: 'Hassasiyet' },
] as const;

export function FeasibilityDetails({ result, input, form }: Props) {
  // Only the chosen tab is mounted. The scenario and sensitivity queries are therefore not started
  // before their tab is opened, and leaving the sensitivity tab forgets a request made in it.
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('akis');
  return (
    <TabBar tabs={TABS} value={tab} onChange={(chosen) => setTab(chosen)}>
      <div className="grid grid-cols-1 gap-4">
        {tab === 'akis' && <Flows result={result} />}
        {tab === 'senaryo' && <Scenarios input={input} />}
        {tab === 'hassasiyet' && <Sensitivity input={input} form={form} />}
      </div>
    </TabBar>
  );
}
