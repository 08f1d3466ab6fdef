/*
 * Asks for the stress test of one run and lays the answer out as a summary table, a break-even
 * table, a card for each scenario and the list of assumptions. The query input is the run id
 * joined with the submission, so a new submission or another run is a new question. Answered hands
 * the data to its child function, and the smaller components below only format what they receive.
 * Scenario and Metric are taken from StressView, so a change in the contract surfaces here as a
 * type error.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { StressView } from '#shared/contracts/oran/stres.ts';
import { findRatioDefinition } from '#shared/oran/library/library.ts';
import { STRESS_STATUS_TEXT, SUMMARY_METRICS } from '#shared/oran/stres/labels.ts';
import { formatRatio } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { Answered } from '../frame/answered.tsx';
import { BandBadge } from '../frame/band-badge.tsx';
import { useExportScope } from '../frame/export-scope.ts';
import { FigureCell, FigureTable } from '../frame/figure-table.tsx';
import { ratioFormat } from '../frame/unit-format.ts';
import { OranAdi } from '../oran/oran-adi.tsx';
import type { StressSubmission } from './scenario-rows.ts';

type Scenario = StressView['scenarios'][number];
type Metric = Scenario['metrics'][number];

/**
 * Shared by the summary table and the badge on each card, so a scenario has the same tone in both
 * places.
 */
const STATUS_TONES = { hesaplandi: 'success', kismi: 'warning', hesaplanamadi: 'neutral' } as const;
const CELL_TONES = {
  bulundu: '',
  zaten_asilmis: 'text-danger',
  aralikta_yok: 'text-muted',
  hesaplanamadi: 'text-muted',
} as const;

/**
 * Metrics in 'puan' are shown as integers without asking ratioFormat; each other unit goes through
 * it.
 */
const formatOf = (unit: string) => (unit === 'puan' ? 'integer' : ratioFormat(unit));

const column = columnsOf<Scenario>();
/**
 * Built once, since the columns don't depend on the answer. Each summary metric is looked up by
 * its code and not by its position, so a scenario that lacks one yields undefined for that cell
 * instead of shifting the others. The additional financing is blanked to null for a scenario that
 * could not be calculated, so that no shortfall is shown for it.
 */
const SUMMARY_COLUMNS = [
  column.text('Senaryo', ({ name }) => name),
  column.status(STRESS_STATUS_TEXT, ({ status }) => status, 'Durum', STATUS_TONES),
  ...SUMMARY_METRICS.map(({ code, label }) =>
    column.figure(label, ({ metrics }) => metrics.find((row) => row.code === code)?.after, {
      givesWay: true,
    }),
  ),
  column.figure('Ek finansman', ({ status, shortfall }) => (status === 'hesaplanamadi' ? null : shortfall)),
];

/**
 * The submission is spread beside the run id. An empty one therefore sends the run id alone, which
 * is how the preset scenarios are asked for.
 */
export function StressResult({ runId, submission }: { runId: string; submission: StressSubmission }) {
  const scope = useExportScope();
  const query = useApiQuery('analizGelismis.stres', { runId, ...submission });
  // The scenario code is both the row id of the summary and the React key of the cards, so codes
  // must be unique within one answer.
  return (
    <Answered query={query} what="Stres testi">
      {({ scenarios, breakEven, assumptions, setBasis, debtServiceNote }) => (
        <>
          <Card title="Senaryo özeti">
            <DataTable
              caption="Stres senaryolarının özeti"
              data={scenarios}
              columns={SUMMARY_COLUMNS}
              getRowId={({ code }) => code}
              {...scope}
            />
          </Card>
          <BreakEvenCard {...breakEven} />
          {debtServiceNote && <Notice>{debtServiceNote}</Notice>}
          {scenarios.map((scenario) => (
            <ScenarioCard key={scenario.code} scenario={scenario} runId={runId} />
          ))}
          <Card title="Varsayımlar" description={setBasis}>
            <BulletList items={assumptions} emptyText="" />
          </Card>
        </>
      )}
    </Answered>
  );
}

/**
 * Cells arrive as one flat list and are grouped by driver label; Map.groupBy keeps the order in
 * which the labels first appear. Within a row the cells are drawn in the order they come, without
 * a lookup by target, so they must follow the order of the targets that make the headers. With two
 * targets, the first two cells of a driver fall under the first and second threshold.
 */
function BreakEvenCard({ targets, cells }: StressView['breakEven']) {
  return (
    <Card title="Kırılma noktaları" description="Her şok tek başına, eşik ilk kez aşılana kadar büyütülür.">
      <PlainTable
        caption="Kırılma noktaları"
        className="[&_td]:whitespace-normal [&_th]:whitespace-normal"
        headers={[
          'Şok',
          ...targets.map(({ label, threshold }) => `${label} (eşik ${formatRatio(threshold)})`),
        ]}
      >
        {[...Map.groupBy(cells, ({ driverLabel }) => driverLabel)].map(([driver, row]) => (
          <tr key={driver}>
            <th scope="row">{driver}</th>
            {row.map(({ target, status, text }) => (
              <td key={target} className={CELL_TONES[status]}>
                {text}
              </td>
            ))}
          </tr>
        ))}
      </PlainTable>
    </Card>
  );
}

/** The band stands beside its figure, and below it where the window is narrow. */
function BandedCell({
  value,
  unit,
  band,
}: Pick<Metric, 'unit'> & { value: Metric['after']; band: string | null }) {
  // The badge comes first in the markup, so on one line it stands to the left of the figure.
  // wrap-reverse stacks wrapped lines from the bottom up, which puts that first item under the
  // figure; a plain wrap would put it above.
  return (
    <td>
      <div className="flex flex-wrap-reverse items-center justify-end gap-x-3 gap-y-1">
        <BandBadge band={band} />
        <Figure value={value} format={formatOf(unit)} />
      </div>
    </td>
  );
}

/**
 * Applied effects and the reasons for skipped shocks share one list, effects first, and the empty
 * text appears only when both are missing. A metric whose code is in the ratio library gets the
 * clickable name; one without a definition there falls back to the label sent with it. Before,
 * after and change use the format of the same unit, so they can be compared across the row.
 */
function ScenarioCard({ scenario, runId }: { scenario: Scenario; runId: string }) {
  const { name, basis, status, metrics, effects, skipped, breaches } = scenario;
  return (
    <Card
      title={name}
      description={basis}
      actions={<StatusBadge tone={STATUS_TONES[status]} label={STRESS_STATUS_TEXT[status]} />}
    >
      <div className="grid grid-cols-1 gap-2 text-sm">
        <BulletList
          items={[...effects.map(({ text }) => text), ...skipped.map(({ reason }) => reason)]}
          emptyText="Bu senaryoda uygulanacak şok yok."
        />
        {breaches.length > 0 && <Notice tone="warning">{breaches.join(' ')}</Notice>}
        {metrics.length > 0 && (
          <Ayrinti baslik="Şok öncesi ve sonrası göstergeler">
            <FigureTable caption={`${name}: göstergeler`} headers={['Gösterge', 'Önce', 'Sonra', 'Değişim']}>
              {metrics.map(({ code, label, unit, before, after, change, bandBefore, bandAfter }) => (
                <tr key={code}>
                  <th scope="row">
                    {findRatioDefinition(code) ? <OranAdi code={code} runId={runId} /> : label}
                  </th>
                  <BandedCell value={before} unit={unit} band={bandBefore} />
                  <BandedCell value={after} unit={unit} band={bandAfter} />
                  <FigureCell value={change} format={formatOf(unit)} />
                </tr>
              ))}
            </FigureTable>
          </Ayrinti>
        )}
      </div>
    </Card>
  );
}
