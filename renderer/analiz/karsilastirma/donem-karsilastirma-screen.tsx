/*
 * Shows how an analysis run compares with the period before it, spread over four tabs.
 * `AnalysisPage` hands the run to `Content`, which queries the comparison once and passes the
 * answer as `view` to whichever of `MainItems`, `Ratios` or `Waterfall` is chosen. The first tab
 * differs: it receives only the run id and renders `HorizontalVerticalSection`. The chosen tab
 * lives in the URL filters, not in component state. When the answer has no previous period, the
 * three `view` tabs give way to a notice.
 */
import { ChartCard } from '#kit/charts/chart-card.tsx';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RunComparison } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { DONEM_KARSILASTIRMA_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { DonemGorunumAnahtari } from '../donem-gorunumu/donem-gorunum-anahtari.tsx';
import { donemselDeger, useDonemGorunumu, useYillikliOranlar } from '../donem-gorunumu/donem-gorunumu.ts';
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { Answered } from '../frame/answered.tsx';
import { BandBadge } from '../frame/band-badge.tsx';
import { useExportScope } from '../frame/export-scope.ts';
import { DonemBilgisi } from '../frame/period-basis-notice.tsx';
import { formatUnitValue, ratioFormat } from '../frame/unit-format.ts';
import { OranAdi } from '../oran/oran-adi.tsx';
import { decimalColumn, HorizontalVerticalSection } from './yatay-dikey.tsx';

/**
 * Element type of one of the comparison's lists, so the columns of each table are checked against
 * the rows that table really gets.
 */
type Row<List extends 'totals' | 'items' | 'ratios' | 'cashSteps'> = RunComparison[List][number];

/**
 * The two tables read their numbers differently: the totals carry ready figures and go through
 * `total.figure`, while the items are read by field name through `decimalColumn`, which is also
 * told whether to show money or a percentage. An item's row id joins statement and label, so the
 * same label in two statements still gives two distinct ids.
 */
function MainItems({ view }: { view: RunComparison }) {
  const scope = useExportScope();
  const total = columnsOf<Row<'totals'>>();
  const item = columnsOf<Row<'items'>>();
  return (
    <>
      <DataTable
        {...scope}
        caption="Ana tutarlar"
        data={view.totals}
        getRowId={({ key }) => key}
        columns={[
          total.text('Tutar', (row) => row.label),
          total.figure('Önceki', (row) => row.previous),
          total.figure('Cari', (row) => row.current),
          total.figure('Fark', (row) => row.difference),
        ]}
      />
      <DataTable<Row<'items'>>
        {...scope}
        caption="Ana kalemler ve nedenleri"
        data={view.items}
        getRowId={({ statement, label }) => `${statement}-${label}`}
        columns={[
          item.text('Kalem', (row) => row.label, { wrap: true }),
          decimalColumn('prev', 'Önceki', 'money'),
          decimalColumn('curr', 'Cari', 'money'),
          decimalColumn('change', 'Yatay değişim', 'percent'),
          decimalColumn('shareBefore', 'Dikey pay (önceki)', 'percent'),
          decimalColumn('shareAfter', 'Dikey pay (cari)', 'percent'),
          {
            ...item.text('Neden', (row) => row.comment, { wrap: true, givesWay: false }),
            // Replaces only the drawing of the cell, so it must come after the spread; the
            // column's reader still returns the comment text. The minimum width keeps the sentence
            // from being squeezed into a very narrow column.
            cell: ({ comment }) => <p className="min-w-48 text-muted text-xs">{comment}</p>,
          },
        ]}
      />
      <div className="grid grid-cols-2 gap-3">
        <Card title="Sonucu zayıflatanlar">
          <BulletList items={view.recipe} emptyText="Öne çıkan bir kalem yok." />
        </Card>
        <Card title="Sonucu güçlendirenler">
          <BulletList items={view.successes} emptyText="Öne çıkan bir kalem yok." />
        </Card>
      </div>
    </>
  );
}

/**
 * Under the `donemsel` view the current column switches to the period's own value, and the band
 * and the change of that row disappear with it. The previous column stays as it is under either
 * view.
 */
function Ratios({ view: { run, ratios } }: { view: RunComparison }) {
  const annualised = useYillikliOranlar(run.id);
  const [basis] = useDonemGorunumu();
  /** The interim period's own value is comparable with nothing, and has no band. */
  const ownValue = ({ code }: Row<'ratios'>) => {
    // The choice is made row by row: a ratio with no card under its code, or with no own value,
    // falls back to `row.current` together with its usual band and change. One table can therefore
    // hold both sorts of rows.
    const card = annualised.get(code);
    return basis === 'donemsel' && card ? donemselDeger(card) : null;
  };
  const column = columnsOf<Row<'ratios'>>();
  // Builds a ratio column that shows the figure and its band side by side. `read` and `band` are
  // separate because the current column may show a value that must not carry the row's band.
  const valued = (
    header: string,
    read: (row: Row<'ratios'>) => FigureDto | null,
    band: (row: Row<'ratios'>) => Row<'ratios'>['band'],
  ) => ({
    ...column.figure(header, read, { exportDecimals: 4 }),
    // A row without a value draws nothing at all, so a band never stands alone. The format follows
    // the row's unit, since ratios of different units share the column.
    cell: (row: Row<'ratios'>) => {
      const value = read(row);
      return (
        value && (
          <span className="inline-flex items-center gap-2">
            <Figure value={value} format={ratioFormat(row.unit)} />
            <BandBadge band={band(row)} />
          </span>
        )
      );
    },
  });
  // `useExportScope` is a hook called inside the markup. It has to run on every render, so the
  // table must not be put behind a condition here; the same holds for `Waterfall`.
  return (
    <>
      <DonemGorunumAnahtari runId={run.id} />
      <DataTable
        {...useExportScope()}
        caption="Oran değişimleri"
        data={ratios}
        getRowId={({ code }) => code}
        columns={[
          {
            ...column.text('Oran', (row) => row.name, { wrap: true, plainText: false }),
            // The cell wraps the name in `OranAdi`, while the column's reader goes on giving the
            // plain name.
            cell: ({ code, name }) => (
              <OranAdi code={code} runId={run.id}>
                {name}
              </OranAdi>
            ),
          },
          valued(
            'Önceki',
            (row) => row.previous,
            (row) => row.previousBand,
          ),
          valued(
            'Cari',
            (row) => ownValue(row) ?? row.current,
            (row) => (ownValue(row) ? null : row.band),
          ),
          {
            ...column.text('Değişim', (row) => formatUnitValue(row.unit, ownValue(row) ? null : row.change), {
              align: 'right',
            }),
            enableSorting: false,
          },
        ]}
      />
    </>
  );
}

/**
 * Draws the steps as floating bars and lists the same steps below with their full labels and
 * unconverted figures. The labels serve as row ids in that table, so they have to differ from one
 * another.
 */
function Waterfall({ view: { cashSteps } }: { view: RunComparison }) {
  const column = columnsOf<Row<'cashSteps'>>();
  // The chart needs plain numbers. A missing amount stays null here so that it is not drawn as a
  // real zero.
  const amounts = cashSteps.map(({ figure: { value } }) => (value === null ? null : Number(value)));
  // Each amount is stored under its own `kind`, which matches the key of one of the two chart
  // series. A flow starts from the sum of all earlier steps, a balance from zero: with an opening
  // 100, flows of 30 and -20 and a closing 110, the bases are 0, 100, 130 and 0. The steps must
  // therefore arrive in order, opening balance first. A null amount adds nothing to the later
  // bases.
  const points = cashSteps.map(({ label, kind }, index) => ({
    label: label.replace(/ (faaliyetleri|nakit)$/, ''),
    [kind]: amounts[index],
    base:
      kind === 'akis' ? amounts.slice(0, index).reduce<number>((sum, amount) => sum + (amount ?? 0), 0) : 0,
  }));
  return (
    <>
      <ChartCard
        title="Şelale nakit akışı"
        description="Dönem başı nakdinden dönem sonu nakdine."
        type="bar"
        valueFormat="money"
        xKey="label"
        series={[
          { key: 'bakiye', label: 'Nakit' },
          { key: 'akis', label: 'Giriş ve çıkış' },
        ]}
        baseKey="base"
        data={points}
      />
      <DataTable
        {...useExportScope()}
        caption="Nakit akışının adımları"
        data={cashSteps}
        getRowId={({ label }) => label}
        columns={[
          column.text('Adım', (row) => row.label, { wrap: true }),
          column.figure('Tutar', (row) => row.figure),
        ]}
      />
    </>
  );
}

/**
 * A null `Part` marks the tab that `Content` serves without the comparison's answer. The first
 * entry is also the fallback tab, so moving the entries changes what opens by default.
 */
const TABS = [
  { value: 'yatay-dikey', label: 'Yatay ve dikey', Part: null },
  { value: 'kalemler', label: 'Ana kalemler', Part: MainItems },
  { value: 'oranlar', label: 'Oranlar', Part: Ratios },
  { value: 'nakit', label: 'Nakit şelalesi', Part: Waterfall },
] as const;

function Content({ runId }: { runId: string }) {
  const [filters, setFilters] = useUrlFilters();
  // Runs on the first tab as well, because the period notice above the tabs needs `periodBasis`
  // from the answer.
  const query = useApiQuery('analiz.karsilastirma', { runId });
  // An absent or unknown `sekme` in the URL ends at the first tab instead of at an empty page.
  const { value, Part } = TABS.find((tab) => tab.value === filters.sekme) ?? TABS[0];
  return (
    <>
      <DonemBilgisi basis={query.data?.periodBasis} />
      <TabBar tabs={TABS} value={value} onChange={(sekme) => setFilters({ ...filters, sekme })} />
      {Part ? (
        <Answered query={query} what="Dönem karşılaştırması">
          {(view) =>
            view.previous ? (
              <Part view={view} />
            ) : (
              <Notice tone="warning">
                Önceki dönemin analizi yok; karşılaştırma için o dönemin mizanını yükleyip analiz edin.
              </Notice>
            )
          }
        </Answered>
      ) : (
        <HorizontalVerticalSection runId={runId} />
      )}
    </>
  );
}

/**
 * `key={run.id}` remounts the content when another run is chosen, so no component state of the old
 * run carries over. The evaluation and the report button share one report code.
 */
export function KarsilastirmaPage() {
  return (
    <AnalysisPage
      title="Dönem Karşılaştırma"
      degerlendirme={DONEM_KARSILASTIRMA_REPORT_CODE}
      description="Önceki dönemle yatay ve dikey analiz, kalem bazında neden cümleleri, oran değişimleri ve şelale nakit akışı. Oran adına tıklayınca oranın bilgisi bu ekrandan çıkmadan açılır."
      actions={(run) => (
        <RaporAlDugmesi
          code={DONEM_KARSILASTIRMA_REPORT_CODE}
          params={runReportParams(run)}
          baslik="Dönem Karşılaştırma raporu"
        />
      )}
    >
      {(run) => <Content key={run.id} runId={run.id} />}
    </AnalysisPage>
  );
}
