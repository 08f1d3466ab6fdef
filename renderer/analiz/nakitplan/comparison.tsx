/*
 * Compares two cash plans in a dialog, each side being a saved snapshot or the plan as currently
 * set. The dialog keeps the two choices as strings, turns them into the request's sides and runs
 * the query once they are different and both filled. The answer goes to ComparisonView, which
 * warns about different start dates and unmatched series, then shows the shared series in tabs
 * with a summary and a weekly table. The differences arrive ready in the answer; nothing is
 * subtracted here.
 */
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type {
  ComparisonSide,
  PlanComparison,
  PlanDifference,
  PlanSnapshot,
} from '#shared/contracts/nakitplan/snapshots.ts';
import { NEGATIVE_CHANGE_LABELS } from '#shared/nakitplan/compare.ts';
import { NO_SCENARIO } from '#shared/nakitplan/scenario.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { AmountRow, AmountTable, plainHeaders } from '../../nakit/common/amount-table.tsx';
import { Money } from '../../nakit/common/columns.tsx';
import type { DrawerFrame } from '../../nakit/common/text-form.tsx';
import { SeriesTabs } from './plan-body.tsx';
import type { CurrentPlan } from './plan-settings.tsx';

/** No snapshot has such an id. */
const CURRENT = 'guncel';

/**
 * Taken from the contract by index, so it follows any change to the series of PlanComparison.
 */
type ComparedSeries = PlanComparison['series'][number];

/**
 * The order must match the cells of a weekly row: three for net flow, then three for closing, each
 * as A, B and difference.
 */
const WEEK_HEADERS = plainHeaders(
  'Net akış A',
  'Net akış B',
  'Net akış farkı',
  'Kapanış A',
  'Kapanış B',
  'Kapanış farkı',
);

/**
 * Two tables for one series. The first has three columns for whole-plan figures, the second has
 * six for each week, and both fill their cells through the same helper.
 */
function SeriesComparison({ series }: { series: ComparedSeries }) {
  // The name prefix keeps React keys unique when two results are joined in one row: a weekly row
  // gets neta, netb, netdiff and then a, b, diff. Without it the two groups would share keys.
  const cells = (difference: PlanDifference, name = '') =>
    (['a', 'b', 'diff'] as const).map((side) => (
      <Money key={name + side} value={difference[side]} currency={series.currency} />
    ));
  const { a, b, change } = series.firstNegativeWeek;
  // Serves both the first negative week, where null means there is none to name and gives the
  // empty mark, and the row labels, where index 3 gives "3. hafta".
  const weekText = (week: number | null) => (week ? `${week}. hafta` : EMPTY_VALUE);
  return (
    <div className="grid gap-4">
      <AmountTable caption="Planların özeti" corner="Kalem" headers={plainHeaders('A', 'B', 'Fark (B − A)')}>
        <AmountRow label="Açılış bakiyesi" cells={cells(series.opening)} />
        <AmountRow label="Toplam tahsilat" cells={cells(series.totals.collections)} />
        <AmountRow label="Toplam ödeme" cells={cells(series.totals.payments)} />
        <AmountRow label="Toplam net akış" cells={cells(series.totals.net)} strong divider />
        <AmountRow label="Son hafta kapanışı" cells={cells(series.finalClosing)} strong />
        <AmountRow
          label="İlk eksi hafta"
          cells={[weekText(a), weekText(b), NEGATIVE_CHANGE_LABELS[change]]}
          divider
        />
      </AmountTable>
      <AmountTable caption="Haftalık karşılaştırma" corner="Hafta" headers={WEEK_HEADERS}>
        {series.weeks.map(({ index, net, closing }) => (
          <AmountRow key={index} label={weekText(index)} cells={[...cells(net, 'net'), ...cells(closing)]} />
        ))}
      </AmountTable>
    </div>
  );
}

/**
 * An empty series list ends here, before the notices, so two plans without a common currency show
 * just the empty state. Otherwise series found in one plan alone are listed by name with that
 * plan's label, since they have no counterpart to be set against.
 */
function ComparisonView({ comparison }: { comparison: PlanComparison }) {
  const { series, sameStart, startA, startB, labelA, labelB, onlyInA, onlyInB } = comparison;
  if (!series.length) return <EmptyState compact title="Karşılaştırılacak ortak para birimi yok" />;
  const lonely = [
    ...onlyInA.map((name) => `${name} (yalnız ${labelA})`),
    ...onlyInB.map((name) => `${name} (yalnız ${labelB})`),
  ];
  return (
    <>
      {!sameStart && (
        <Notice tone="warning">{`Planların başlangıç tarihleri farklı (${formatDate(startA)} ve ${formatDate(startB)}). Karşılaştırma hafta sırasına göredir: 1. hafta ile 1. hafta kıyaslanır, takvim tarihleriyle değil.`}</Notice>
      )}
      {lonely.length > 0 && (
        <Notice>{`Yalnız birinde bulunan seriler karşılaştırılamaz: ${lonely.join(', ')}.`}</Notice>
      )}
      <SeriesTabs series={series}>{(shown) => <SeriesComparison series={shown} />}</SeriesTabs>
    </>
  );
}

/**
 * Gives the reason the current plan can't be a side, or null when it can. The company is tested
 * first, so with both the company and the scenario missing the user is told to pick a company.
 */
function whyNotCurrent({ companyId, scenario }: CurrentPlan): string | null {
  if (!companyId) return 'Güncel plan için üst çubuktan bir şirket seçin.';
  return scenario ? null : 'Güncel planın senaryo değerlerini düzeltin.';
}

/**
 * Extends the drawer frame, whose fields the dialog collects with a rest parameter and passes on
 * to WideDialog as they are.
 */
interface Props extends DrawerFrame {
  snapshots: readonly PlanSnapshot[];
  current: CurrentPlan;
  /** The snapshot that is plan A at first; plan B is then the current one, if it can be. */
  first: string;
}

export function CompareDialog({ snapshots, current, first, ...frame }: Props) {
  const unavailable = whyNotCurrent(current);
  // Both initial values are read on the first render alone; later changes of first or current do
  // not reset the user's choices. An empty string stands for a side not yet chosen.
  const [a, setA] = useState(first);
  const [b, setB] = useState(unavailable ? '' : CURRENT);
  // Maps a select value to the request's side. CURRENT sends the live settings, with NO_SCENARIO
  // filling in for a null scenario; any other string is taken as a snapshot id. An empty choice
  // also lands there, which is harmless because the query is then disabled.
  const sideOf = (choice: string): ComparisonSide =>
    choice === CURRENT
      ? { kind: 'current', request: { ...current, scenario: current.scenario ?? NO_SCENARIO } }
      : { kind: 'snapshot', id: choice };
  // Guards the query and the three result blocks alike. With a equal to b nothing is requested,
  // and the warning below takes the place of a result.
  const ready = Boolean(a && b) && a !== b;
  // Hooks must run on every render, so the query is declared even when there is nothing to compare
  // and is held back by enabled. Closing the dialog disables it as well.
  const comparison = useApiQuery(
    'cashPlans.compare',
    { a: sideOf(a), b: sideOf(b) },
    { enabled: ready && frame.open, retry: false },
  );
  // The current plan comes first when it can be used, followed by the snapshots with status
  // 'aktif'. Both selects share this list, so picking the same plan twice is possible and is
  // handled by ready and the warning.
  const options = [
    ...(unavailable ? [] : [{ value: CURRENT, label: 'Güncel plan (şimdiki hesap)' }]),
    ...snapshots
      .filter(({ status }) => status === 'aktif')
      .map(({ id, title, createdAt }) => ({ value: id, label: `${title} · ${formatDate(createdAt)}` })),
  ];
  // The order of props matters: frame is spread after dirty and may replace it, while width, title
  // and description come later and win over the frame.
  return (
    <WideDialog
      dirty={false}
      {...frame}
      width={1100}
      title="Planları karşılaştır"
      description="İki plan hafta sırasına göre kıyaslanır. Fark ikinci plandan birinciyi çıkararak bulunur; kayıtlı değerler yeniden hesaplanmaz."
    >
      <div className="grid min-w-0 gap-4">
        <div className="grid grid-cols-2 gap-4">
          <SelectField
            label="Birinci plan (A)"
            value={a}
            onChange={setA}
            options={options}
            emptyLabel="Plan seçin"
          />
          <SelectField
            label="İkinci plan (B)"
            value={b}
            onChange={setB}
            options={options}
            emptyLabel="Plan seçin"
          />
        </div>
        {unavailable && <p className="text-muted text-sm">{unavailable}</p>}
        {a && a === b && (
          <Notice tone="warning">Aynı planı kendisiyle karşılaştıramazsınız; iki farklı plan seçin.</Notice>
        )}
        {ready && comparison.isPending && <Skeleton className="h-64" />}
        {ready && comparison.error && <Notice tone="danger">{errorMessage(comparison.error)}</Notice>}
        {ready && comparison.data && <ComparisonView comparison={comparison.data} />}
      </div>
    </WideDialog>
  );
}
