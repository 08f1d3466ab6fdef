/*
 * Draws the key figures as a grid of cards. Each card has two click paths: the value opens its
 * source, while the card itself leads to the screen the figure belongs to, for the same run.
 * GlanceSubtitle fills the space under the value with the comparison to the previous period, the
 * name of the source screen and a note.
 */
import { classes } from '#kit/classes.ts';
import { Figure } from '#kit/figures/figure.tsx';
import { type FigureFormat, formatFromUnit } from '#kit/figures/format-figure.ts';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import type { CompanySummaryView } from '#shared/contracts/ozet/ozet.ts';
import { filled } from '#shared/ozet/overview/card-state.ts';
import { screenTarget } from '#shared/ozet/screens.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { useCardAction, useOpenSource } from '../../../app/links/use-links.ts';
import { SummaryBlock, type ViewProps } from './parts.tsx';
import { ozetScreenLabel } from './screen-label.ts';

/**
 * The first entry is the symbol, hidden from screen readers; the second is the verb used in the
 * sentence, so the direction is still told without the symbol.
 */
const TRENDS = { artis: ['▲', 'arttı'], azalis: ['▼', 'azaldı'], yatay: ['■', 'değişmedi'] } as const;
const TONE_CLASSES = { olumlu: 'text-success', olumsuz: 'text-danger' } as const;

/**
 * "puan" is settled here as a whole number before formatFromUnit is asked; other units go to it
 * unchanged.
 */
const formatOf = ({ unit }: FigureDto): FigureFormat => (unit === 'puan' ? 'integer' : formatFromUnit(unit));

export function OzetBakis({ view: { glance, run } }: ViewProps) {
  const openSource = useOpenSource();
  const actionOf = useCardAction();
  return (
    <SummaryBlock
      id="ozet-bakis"
      title="Tek bakışta"
      description="Her değer ilgili ekranın kayıtlı sonucudur; değere tıklayınca kaynağı, karta tıklayınca ekranı açılır."
    >
      <KpiGrid className="grid-cols-3 2xl:grid-cols-4">
        {glance.map((item) => (
          <KpiCard
            key={item.code}
            title={item.label}
            value={item.figure}
            format={formatOf(item.figure)}
            subtitle={<GlanceSubtitle item={item} />}
            onOpenSource={openSource}
            onClick={actionOf(filled(), screenTarget(item.screen, run.id))}
            className="break-inside-avoid"
          />
        ))}
      </KpiGrid>
    </SummaryBlock>
  );
}

/**
 * The comparison hangs on previous: without it, trend and tone are not shown even if set.
 * Direction and judgement are independent, so trend "artis" with tone "olumsuz" gives ▲ and
 * "Önceki döneme göre arttı (olumsuz):" in the danger colour. The previous value is formatted by
 * the current figure's unit, which keeps the pair alike.
 */
function GlanceSubtitle({ item }: { item: CompanySummaryView['glance'][number] }) {
  const { previous, trend, tone, screen, note } = item;
  return (
    <div className="grid gap-0.5">
      {previous && (
        <div className={classes('flex flex-wrap gap-x-1', tone && TONE_CLASSES[tone])}>
          {trend && <span aria-hidden>{TRENDS[trend][0]}</span>}
          {trend ? `Önceki döneme göre ${TRENDS[trend][1]}${tone ? ` (${tone})` : ''}:` : 'Önceki dönem:'}
          {trend && <span>önceki</span>}
          <Figure value={previous} format={formatOf(item.figure)} align="left" provenance={false} />
        </div>
      )}
      <p>Kaynak: {ozetScreenLabel(screen)}</p>
      {note && <p>{note}</p>}
    </div>
  );
}
