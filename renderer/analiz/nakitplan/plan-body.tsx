/*
 * Draws a computed cash plan: a tab for each currency series with its weekly matrix, a check of
 * the first week, the list of lines and the messages. PlanBody puts the series and lines together
 * and works with or without paging, depending on whether linePages is passed. PlanMessages shows
 * actions, issues and notes separately, so a caller can place them where it likes. SeriesTabs and
 * negativeSummary are exported as well, and the plan comparison uses SeriesTabs for its own kind
 * of series.
 */
import { TriangleAlertIcon } from 'lucide-react';
import { type ComponentProps, type ReactNode, useState } from 'react';
import { classes } from '#kit/classes.ts';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { type WarningItem, WarningList } from '#kit/steps/warning-list.tsx';
import { CashTable } from '#kit/table/cash-table.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { Pager } from '#kit/table/pager.tsx';
import { idOf } from '#kit/table/row-actions.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { PLAN_LINE_PAGE_SIZE, type PlanDto, type PlanSeriesDto } from '#shared/contracts/nakitplan/plan.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { matrixRows } from '#shared/nakitplan/matrix.ts';
import {
  PLAN_CATEGORY_LABELS,
  type PlanWeekRange,
  seriesName,
  seriesOf,
  weekDates,
} from '#shared/nakitplan/plan.ts';
import { formatDate } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR, formatInteger } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { AmountRow, AmountTable } from '../../nakit/common/amount-table.tsx';
import { currencyOfRow, dateColumn, figureColumn, Money, textColumn } from '../../nakit/common/columns.tsx';
import { IssueList } from '../../nakit/common/issue-list.tsx';

/**
 * Derived from the plan contract, so columns and row actions follow its line type.
 */
type Line = PlanDto['lines'][number];

/**
 * Sums up in one badge and sentence whether and when the closing balance goes below zero. There
 * are three outcomes: surely none, not known, or a first negative week.
 */
export function negativeSummary(
  series: PlanSeriesDto,
  weeks: readonly PlanWeekRange[],
): { tone: Tone; label: string; detail: string } {
  const { negativeStatus, firstNegativeWeek, negativeWeeks, firstNegativeUncertain } = series;
  // This must come before the null test: both a clean plan and an undecided one can lack a first
  // negative week, and only the status tells them apart.
  if (negativeStatus === 'yok')
    return {
      tone: 'success',
      label: 'Eksi hafta yok',
      detail: '13 haftanın hiçbirinde kapanış bakiyesi eksiye düşmüyor.',
    };
  if (firstNegativeWeek === null)
    return {
      tone: 'warning',
      label: BILGI_BEKLENIYOR,
      detail: 'Açılış bakiyesi veya bazı tutarlar bilinmediği için eksi hafta tespit edilemiyor.',
    };
  // Week numbers start at 1 and the array at 0. For first week 3 with negative weeks 3 and 4,
  // weeks[2] gives the dates, the label names week 3 and the detail counts 2. If the range is
  // missing, the dates are left out.
  const week = weeks[firstNegativeWeek - 1];
  return {
    tone: 'danger',
    label: `${firstNegativeWeek}. hafta eksiye düşüyor`,
    detail: `${week ? `${weekDates(week)}. ` : ''}Toplam ${negativeWeeks.length} eksi hafta.${firstNegativeUncertain ? ' Bilinmeyen kalemler nedeniyle daha erken olabilir.' : ''}`,
  };
}

/** One tab for each series; the first one shows until another is picked. */
export function SeriesTabs<Series extends { currency: string; converted: boolean }>({
  series,
  children,
}: {
  /**
   * The type parameter lets a caller bring its own series type, as long as it has currency and
   * converted, and get the same type back in children.
   */
  series: readonly Series[];
  children(shown: Series): ReactNode;
}) {
  // Starts empty, which matches no series, so the first one shows. If the picked series disappears
  // after a new computation, the lookup fails in the same way and the view returns to the first.
  const [picked, setPicked] = useState('');
  // The converted series needs a key of its own: it also has a currency, and could otherwise share
  // a tab value with the plain series in that currency.
  const keyOf = ({ currency, converted }: Series) => (converted ? 'tl-karsiligi' : currency);
  const shown = series.find((one) => keyOf(one) === picked) ?? series[0];
  // An empty list has no first series, so no tab bar is drawn.
  if (!shown) return null;
  return (
    <TabBar
      tabs={series.map((one) => ({ value: keyOf(one), label: seriesName(one) }))}
      value={keyOf(shown)}
      onChange={setPicked}
    >
      {children(shown)}
    </TabBar>
  );
}

/**
 * Sets the weeks as columns and the rows from matrixRows as lines, with the negative summary
 * above.
 */
function SeriesMatrix({ series, weeks }: { series: PlanSeriesDto; weeks: readonly PlanWeekRange[] }) {
  const { tone, label, detail } = negativeSummary(series, weeks);
  // Headers come from the plan's weeks but cells from the series' weeks, so both must be in the
  // same order for the columns to line up. Weeks listed as negative get a red header.
  const headers = weeks.map(({ index, start }) => ({
    key: `h${index}`,
    label: (
      <>
        {index}. hafta<div className="font-normal">{formatDate(start)}</div>
      </>
    ),
    className: classes(series.negativeWeeks.includes(index) && 'text-danger'),
  }));
  return (
    <div className="grid gap-3">
      <div className="flex flex-wrap items-center gap-2 text-sm">
        <StatusBadge tone={tone} label={label} />
        <span className="text-muted">{detail}</span>
      </div>
      <AmountTable caption={`${seriesName(series)} haftalık nakit planı`} corner="Kalem" headers={headers}>
        {matrixRows(series).map(({ key, pick, ...row }) => (
          <AmountRow
            key={key}
            {...row}
            cells={series.weeks.map((week, position) => (
              <Money key={week.index} value={pick(week, position)} currency={series.currency} />
            ))}
          />
        ))}
      </AmountTable>
    </div>
  );
}

/**
 * Makes a figure from a line, with payments negative: an 'odeme' of 125050 minor units goes on as
 * -125050 before conversion. The test is for null and not for falsy, so a zero stays a real amount
 * while an unknown one becomes 'eksik' with its note. An estimated or merely 'olasi' line is
 * marked 'tahmini'.
 */
const amountOf = ({ amountMinor, direction, estimated, probability, sources, note }: Line): FigureDto =>
  amountMinor === null
    ? { value: null, status: 'eksik', sources, note: note ?? undefined }
    : {
        value: decimalText(fromMinor(direction === 'odeme' ? -amountMinor : amountMinor)),
        status: estimated || probability === 'olasi' ? 'tahmini' : 'kesin',
        sources,
      };

/**
 * Kept outside the component, so the array stays the same object between renders.
 */
const LINE_COLUMNS: readonly DataColumn<Line>[] = [
  {
    id: 'hafta',
    header: 'Hafta',
    accessorFn: ({ week }) => week,
    meta: { align: 'right', exportType: 'tamsayi' },
  },
  dateColumn('tarih', 'Tarih', ({ date }) => date),
  textColumn('kalem', 'Kalem', ({ label }) => label, { wrap: true }),
  textColumn('tur', 'Tür', ({ category }) => PLAN_CATEGORY_LABELS[category]),
  dateColumn('vade', 'Asıl vade', ({ originalDate }) => originalDate),
  figureColumn<Line>('tutar', 'Tutar', amountOf, currencyOfRow),
];

/**
 * The verdict in matches comes with the plan; the counts are used just for the text. On a match
 * one count is enough, otherwise both are shown so that the gap can be seen.
 */
function WeekOneNote({ check: { planCount, cardCount, matches } }: { check: PlanDto['weekOneCheck'] }) {
  return matches ? (
    <p className="text-muted text-xs">
      İlk haftanın {planCount} taksit ve ürün vadesi, Günlük Finans 7 gün kartıyla aynıdır.
    </p>
  ) : (
    <Notice tone="warning">
      İlk haftanın vadeleri ({planCount} kalem) Günlük Finans 7 gün kartıyla ({cardCount} kalem) uyuşmuyor.
    </Notice>
  );
}

export function PlanBody({
  plan,
  linePages,
  lineActions,
}: {
  plan: PlanDto;
  /** Without it the plan has all its lines. */
  linePages?: Pick<ComponentProps<typeof Pager>, 'offset' | 'total' | 'onOffset'> & {
    /**
     * Gives the lines of all pages. It is handed to the table only when the plan is really split
     * into pages.
     */
    all(): Promise<readonly Line[]>;
  };
  /**
   * Optional: without it the table gets no row actions.
   */
  lineActions?(line: Line): RowAction<Line>[];
}) {
  const shown = plan.lines.length;
  // The count in the heading covers the whole plan, not the visible page; without paging the lines
  // at hand are the whole plan.
  const total = linePages?.total ?? shown;
  // Paging starts above one page: a total equal to PLAN_LINE_PAGE_SIZE still fits, so neither the
  // pager nor the fetch of all lines is needed.
  const inPages = linePages && total > PLAN_LINE_PAGE_SIZE;
  return (
    <div className="grid min-w-0 gap-4">
      <SeriesTabs series={seriesOf(plan)}>
        {(series) => <SeriesMatrix series={series} weeks={plan.weeks} />}
      </SeriesTabs>
      <WeekOneNote check={plan.weekOneCheck} />
      <Ayrinti baslik={`Plana giren kalemler (${formatInteger(total)})`}>
        <CashTable
          data={plan.lines}
          columns={LINE_COLUMNS}
          getRowId={idOf}
          storageKey="analiz.nakit-plani-kalemleri"
          caption="Nakit planının kalemleri"
          rowActions={lineActions}
          allRows={inPages ? linePages.all : undefined}
        />
        {inPages && (
          <Pager
            offset={linePages.offset}
            shown={shown}
            total={total}
            pageSize={PLAN_LINE_PAGE_SIZE}
            unit="kalem"
            onOffset={linePages.onOffset}
          />
        )}
      </Ayrinti>
    </div>
  );
}

/**
 * Shows the texts that came with the plan. The actions get a heading only if there are some, while
 * the notes section stays and says so when it is empty.
 */
export function PlanMessages({ plan: { actions, issues, notes } }: { plan: PlanDto }) {
  // Severity is read from the wording: a message containing "eksiye düşüyor" is 'kritik', any
  // other 'uyari'. Rewording those messages where they are made therefore changes their severity
  // here. The text also serves as the item's id.
  const warnings = actions.map(
    (message): WarningItem => ({
      id: message,
      code: 'AKSIYON',
      severity: message.includes('eksiye düşüyor') ? 'kritik' : 'uyari',
      message,
    }),
  );
  return (
    <div className="grid gap-3">
      {warnings.length > 0 && (
        <>
          <h2 className="flex items-center gap-2 font-semibold">
            <TriangleAlertIcon aria-hidden className="size-4 text-warning" />
            Eksi haftalar ve aksiyon önerileri
          </h2>
          <WarningList items={warnings} />
        </>
      )}
      <IssueList issues={issues} />
      <Ayrinti baslik={`Planın varsayımları ve notları (${notes.length})`}>
        <BulletList items={notes} emptyText="Not yok." />
      </Ayrinti>
    </div>
  );
}
