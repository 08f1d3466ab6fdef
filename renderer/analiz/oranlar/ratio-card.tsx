/*
 * Draws ratios as cards, each with its value, band scale and previous figure, and with details
 * that open on demand. `inPeriodView` is applied by the callers beforehand, and the cards then
 * draw whatever fields they are given: an emptied field makes its part of the card disappear. The
 * grid takes `satir` from the URL filters to mark one card and open it. `RatioValue` is shared
 * with the table, so both show a value in the same way.
 */
import { ChevronDownIcon, ChevronUpIcon } from 'lucide-react';
import { useState } from 'react';
import { classes } from '#kit/classes.ts';
import { BandScale } from '#kit/figures/band-scale.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { SixStepCard } from '#kit/steps/six-step-card.tsx';
import { NOT_APPLICABLE_BAND_CODE } from '#shared/analiz/bands.ts';
import type { RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type { DecimalInput } from '#shared/money/decimal.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { formatRatioChange } from '#shared/text/ratio-value.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import {
  DONEMSEL_PUANLANMAZ_NEDENI,
  type DonemGorunumu,
  donemselDeger,
} from '../donem-gorunumu/donem-gorunumu.ts';
import { BandBadge } from '../frame/band-badge.tsx';
import { FigureCell, FigureTable } from '../frame/figure-table.tsx';
import { PointedName } from '../frame/pointed-name.tsx';
import { formatUnitValue, ratioFormat } from '../frame/unit-format.ts';
import { OranAdi } from '../oran/oran-adi.tsx';
import { segmentsOf } from '../oran/ratio-scale.tsx';
import { BantKaynagiRozeti } from '../sektor/bant-kaynagi.tsx';

/** In the periodic view an annualised ratio has the period's own value, which no yearly band or figure can judge. */
export const inPeriodView = (card: RatioCard, view: DonemGorunumu): RatioCard =>
  view === 'donemsel' && card.annualized
    ? {
        ...card,
        value: donemselDeger(card),
        band: null,
        bandLabel: null,
        bands: [],
        prevValue: null,
        change: null,
        comment: null,
        missing: DONEMSEL_PUANLANMAZ_NEDENI,
      }
    : card;

/**
 * The key holds the pointed state as well as the code, because a card reads `pointed` for its open
 * state only when it mounts. When `satir` goes from A to B, "A:true" becomes "A:false" and
 * "B:false" becomes "B:true". Both mount again, so A closes and B opens, while the other cards
 * stay as the user left them. With the code alone as key, B would be marked but remain closed.
 */
export function RatioCardGrid({ cards, runId }: { cards: readonly RatioCard[]; runId: string }) {
  // Without `satir` no code equals it, and no card is marked.
  const [{ satir }] = useUrlFilters();
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      {cards.map((card) => (
        <RatioCardView
          key={`${card.code}:${card.code === satir}`}
          card={card}
          runId={runId}
          pointed={card.code === satir}
        />
      ))}
    </div>
  );
}

/** Nothing is awaited of a ratio whose base the business doesn't have. */
export const RatioValue = ({ card: { band, value, unit } }: { card: RatioCard }) =>
  band === NOT_APPLICABLE_BAND_CODE ? EMPTY_VALUE : <Figure value={value} format={ratioFormat(unit)} />;

interface Props {
  card: RatioCard;
  /**
   * Goes on to the ratio's name, whose information window needs to know the run.
   */
  runId: string;
  /** A link has led to this ratio: it is marked and open. */
  pointed?: boolean;
}

/**
 * The scale needs both a value and at least one band, so an annualised ratio in the periodic view
 * has none, and `missing` says why. If the value itself is null and has a note, that note takes
 * the place of the general text, but only when `missing` is set. An open card takes both columns
 * of the grid on wide screens.
 */
export function RatioCardView({ card, runId, pointed = false }: Props) {
  // For the scale any source other than 'genel' counts as 'sektor', whereas the badge below gets
  // the source unchanged.
  const { code, name, unit, value, band, bandLabel, bands, prevValue, change, missing, thresholdSource } =
    card;
  // `pointed` is only the starting value; afterwards the button decides. A later change of
  // `pointed` takes effect through the grid's key.
  const [open, setOpen] = useState(pointed);
  // Value, thresholds and previous value share the ratio's unit and this format. The change
  // doesn't: it goes through `formatRatioChange`.
  const format = (bound: DecimalInput) => formatUnitValue(unit, bound);
  return (
    <article
      aria-label={name}
      className={classes(
        'grid min-w-0 gap-3 rounded-lg border bg-surface p-4 shadow-raised',
        pointed && 'border-accent',
        open && 'lg:col-span-2',
      )}
    >
      <header className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h3 className="font-semibold">
            <OranAdi code={code} runId={runId}>
              <PointedName name={name} pointed={pointed} />
            </OranAdi>
          </h3>
          <p className="text-muted text-xs">{card.formulaText}</p>
        </div>
        <div className="shrink-0 font-semibold text-xl">
          <RatioValue card={card} />
        </div>
      </header>
      {value.value !== null && bands.length > 0 && (
        <BandScale
          value={value.value}
          segments={segmentsOf(card)}
          formatValue={format}
          formatThreshold={format}
          thresholdSource={thresholdSource === 'genel' ? 'genel' : 'sektor'}
          naceCode={card.naceCode ?? undefined}
        />
      )}
      {missing && <p className="text-muted text-sm">{(value.value === null && value.note) || missing}</p>}
      <div className="flex flex-wrap items-center gap-2 text-sm">
        <BandBadge band={band} label={bandLabel} />
        <BantKaynagiRozeti source={thresholdSource} description={card.thresholdSourceText} />
        {prevValue !== null && (
          <span className="text-muted tabular-nums">
            Önceki: {format(prevValue)}
            {change && ` (${formatRatioChange(unit, change)})`}
          </span>
        )}
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="Ayrıntı"
          title="Pay, payda ve yorum"
          className="ml-auto"
          aria-expanded={open}
          onClick={() => setOpen(!open)}
        >
          {open ? <ChevronUpIcon /> : <ChevronDownIcon />}
        </Button>
      </div>
      {open && <RatioDetails card={card} />}
    </article>
  );
}

/**
 * Mounted only while the card is open. The labels serve as row keys, so numerator and denominator
 * must have different ones. `comment` is null for an annualised ratio in the periodic view, and
 * then the six steps are left out.
 */
function RatioDetails({ card: { name, meaning, numerator, denominator, comment } }: { card: RatioCard }) {
  // In the six-step card the props after the spread win over those in `comment`. They have to stay
  // behind it: `band` is cleared there, and `kanit` is turned from a single text into a list with
  // one labelled item.
  return (
    <>
      {meaning && <p className="text-sm">Bu oran {meaning} ölçer.</p>}
      <FigureTable caption={`${name}: pay ve payda`} headers={['Bileşen', 'Tutar']}>
        {[numerator, denominator].map(({ label, value }) => (
          <tr key={label}>
            <th scope="row">{label}</th>
            <FigureCell value={value} />
          </tr>
        ))}
      </FigureTable>
      {comment && (
        <SixStepCard
          {...comment}
          title="Yorum"
          band={undefined}
          kanit={[{ label: comment.kanit }]}
          className="text-sm shadow-none"
        />
      )}
    </>
  );
}
