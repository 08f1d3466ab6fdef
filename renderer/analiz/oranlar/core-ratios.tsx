/*
 * Loads the ratios of a run and shows them as grouped cards or as one table, below counts and
 * filters. Each card is first put into the chosen period view, and the filters and counts work on
 * the result, so they agree with what is on the screen. The counts take the whole list, while the
 * cards and the table take what passes the filters. Filters and layout come from URL hooks, not
 * from local state.
 */
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { BAND_CODE_LABELS, type BandCode } from '#shared/analiz/bands.ts';
import type { RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { ratioCountSentence } from '#shared/oran/count-sentence.ts';
import { RATIO_GROUP_LABELS } from '#shared/oran/definitions/definition.ts';
import { RATIO_STATUS_LABELS } from '#shared/oran/evaluation/result.ts';
import { judgedBand } from '#shared/oran/health/judged-band.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { type FilterValues, useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { DonemGorunumAnahtari } from '../donem-gorunumu/donem-gorunum-anahtari.tsx';
import { useDonemGorunumu } from '../donem-gorunumu/donem-gorunumu.ts';
import { Answered } from '../frame/answered.tsx';
import { DonemBilgisi } from '../frame/period-basis-notice.tsx';
import { ViewButtons } from '../frame/view-buttons.tsx';
import { BantKaynagiOzeti } from '../sektor/bant-kaynagi.tsx';
import { inPeriodView, RatioCardGrid } from './ratio-card.tsx';
import { RatioTable } from './ratio-table.tsx';

/**
 * The keys of the label record become the option values, so a chosen option can be compared
 * directly with the code that a card holds.
 */
const optionsOf = (labels: Readonly<Record<string, string>>) =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

/**
 * Each `key` is the name under which `matches` reads the chosen value. Renaming it here alone
 * would leave the control without effect on the list.
 */
const FILTERS: readonly FilterDefinition[] = [
  { kind: 'search', key: 'q', label: 'Oran ara' },
  {
    kind: 'select',
    key: 'grup',
    label: 'Grup',
    emptyLabel: 'Tüm gruplar',
    options: optionsOf(RATIO_GROUP_LABELS),
  },
  {
    kind: 'select',
    key: 'bant',
    label: 'Bant',
    emptyLabel: 'Tüm bantlar',
    options: optionsOf(BAND_CODE_LABELS),
  },
  {
    kind: 'select',
    key: 'durum',
    label: 'Durum',
    emptyLabel: 'Tüm durumlar',
    options: optionsOf(RATIO_STATUS_LABELS),
  },
];

const LAYOUTS = [
  { value: 'kart', label: 'Kartlar' },
  { value: 'tablo', label: 'Tablo' },
] as const;

/**
 * The conditions are joined with "and", and a filter that isn't set lets the card through. Both
 * sides of the name search are folded in the same way. The band goes through `judgedBand`, as it
 * does in the counts, so a band filter picks the same cards that its count includes.
 */
const matches = (card: RatioCard, { q, grup, bant, durum }: FilterValues): boolean =>
  (typeof q !== 'string' || normalizeForSearch(card.name).includes(normalizeForSearch(q))) &&
  (!grup || card.group === grup) &&
  (!bant || judgedBand(card) === bant) &&
  (!durum || card.status === durum);

/** The ratios that the run has stored. */
export function CoreRatios({ runId }: { runId: string }) {
  const query = useApiQuery('analiz.oranlar', { runId });
  const [filters, setFilters] = useUrlFilters();
  const [layout, setLayout] = useUrlTab('duzen', LAYOUTS);
  const [gorunum] = useDonemGorunumu();
  return (
    <Answered query={query} what="Oran listesi">
      {({ ratios, periodBasis }) => {
        // This has to come before the filter: in the periodic view an annualised ratio loses its
        // band, and filtering the stored card would match it by a band it no longer shows.
        const cards = ratios.map((card) => inPeriodView(card, gorunum));
        const shown = cards.filter((card) => matches(card, filters));
        return (
          <>
            <RatioCounts cards={cards} />
            <DonemBilgisi basis={periodBasis} />
            <DonemGorunumAnahtari runId={runId} />
            <div className="flex flex-wrap items-center justify-between gap-3 text-sm">
              <FilterBar filters={FILTERS} values={filters} onChange={setFilters} />
              <ViewButtons legend="Görünüm" views={LAYOUTS} view={layout} onView={setLayout} />
            </div>
            {!shown.length && (
              <EmptyState
                compact
                title="Süzgeçlere uyan oran yok"
                description="Aramayı ya da süzgeçleri değiştirin."
              />
            )}
            {shown.length > 0 && layout === 'tablo' && <RatioTable cards={shown} runId={runId} />}
            {layout === 'kart' && <RatioGroups cards={shown} runId={runId} />}
            <BantKaynagiOzeti runId={runId} />
          </>
        );
      }}
    </Answered>
  );
}

/**
 * Takes the unfiltered cards, so the figures stay the same while the user searches or filters. A
 * change of period view can change them.
 */
function RatioCounts({ cards }: { cards: readonly RatioCard[] }) {
  // Only null is left out; a ratio whose value is zero counts as calculated.
  const calculated = cards.filter(({ value }) => value.value !== null).length;
  // Several bands make one figure: with three cards in ZAYIF and two in KRITIK, the call with both
  // gives 5. A card has one judged band and is counted once.
  const inBands = (...bands: (BandCode | null)[]) =>
    exactCount(cards.filter((card) => bands.includes(judgedBand(card))).length);
  return (
    <KpiGrid className="grid-cols-4">
      <KpiCard
        title="Hesaplanan oran"
        value={exactCount(calculated)}
        subtitle={ratioCountSentence(cards.length, calculated)}
      />
      <KpiCard title="İyi bantta" value={inBands('IYI')} />
      <KpiCard title="Zayıf veya kritik" value={inBands('ZAYIF', 'KRITIK')} />
      <KpiCard title="Aşırı bantta" value={inBands('ASIRI')} subtitle="Atıl kaynak işareti olabilir." />
    </KpiGrid>
  );
}

/**
 * The order of the sections is that of RATIO_GROUP_LABELS, not of the cards, and a group without
 * cards gets no heading. A card appears only if its group has a label there, so a new group needs
 * an entry. With no cards nothing is drawn, and the empty state stands alone.
 */
function RatioGroups({ cards, runId }: { cards: readonly RatioCard[]; runId: string }) {
  return Object.entries(RATIO_GROUP_LABELS).map(([group, label]) => {
    const own = cards.filter((card) => card.group === group);
    return (
      own.length > 0 && (
        <section key={group} aria-label={label} className="grid gap-2">
          <h2 className="font-semibold">
            {label} <span className="font-normal text-muted text-sm">{own.length} oran</span>
          </h2>
          <RatioCardGrid cards={own} runId={runId} />
        </section>
      )
    );
  });
}
