/*
 * Shows the next maturities and, under them, the tax deadlines in a separate scrolling section.
 * Maturity rows open the record they come from, while tax rows lead to the tax calendar. Both
 * kinds of rows use the same icon frame, and their day distances are put into words by the same
 * function. The badge for a settled tax duty is exported, because another panel shows the same
 * deadlines.
 */
import {
  ArrowDownLeftIcon,
  ArrowUpRightIcon,
  CalendarClockIcon,
  LandmarkIcon,
  type LucideIcon,
  ReceiptIcon,
  RefreshCwIcon,
  ShieldIcon,
  UmbrellaIcon,
} from 'lucide-react';
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { daysBetween } from '#shared/dates/iso-date.ts';
import { MATURITY_KIND_LABELS, type MaturityKind } from '#shared/nakit/periods/maturity-kinds.ts';
import { dayDistanceText, type OverviewSummary, type TaxDeadline } from '#shared/ozet/overview/cards.ts';
import { formatDate, formatMonthOrYear } from '#shared/text/dates.ts';
import { useCanOpen, useGoTo, useOpenSource } from '../../app/links/use-links.ts';
import { Item, Items, ItemTitle, Panel } from '../panel.tsx';

/**
 * The Record type makes the compiler demand an icon for each new kind. Written cheques and
 * promissory notes share an arrow, so the label given to KindIcon is what tells them apart.
 */
const KIND_ICONS: Readonly<Record<MaturityKind, LucideIcon>> = {
  taksit: CalendarClockIcon,
  urun_vade: LandmarkIcon,
  cek_alinan: ArrowDownLeftIcon,
  cek_yazilan: ArrowUpRightIcon,
  borc_senedi: ArrowUpRightIcon,
  sigorta: UmbrellaIcon,
  yenileme: RefreshCwIcon,
  teminat: ShieldIcon,
};

const TAX_CALENDAR = '/uyum/vergi-takvimi';
const TAX_LABEL = 'Vergi son günü';

/**
 * Distances are counted from asOf instead of the clock, so they fit the day the summary was made
 * for. They run to the day of payment, not the due date: with asOf on Friday 7 March 2025, due on
 * Saturday the 8th and paid on Monday the 10th, the row names both dates and counts 3 days.
 */
export function MaturitiesPanel({ card, asOf }: { card: OverviewSummary['maturities']; asOf: string }) {
  const { state, items, total, taxDeadlines, taxWindowDays } = card;
  const openSource = useOpenSource();
  // The state must follow the spread to override the card's own. A card without maturities is
  // waiting, yet it can carry tax deadlines, and then it has to count as filled for them to be
  // seen. The link label gives the total only if rows are left out: 14 maturities with 10 listed
  // read "Tümü (14)".
  return (
    <Panel
      {...card}
      state={state === 'bekliyor' && taxDeadlines.length ? 'dolu' : state}
      title="Yaklaşan vadeler"
      description={`Bugün ve sonrası ilk 10 vade: taksit, ürün, çek, poliçe, yenileme ve teminat${taxWindowDays ? `; vergi son günleri (${taxWindowDays} gün)` : ''}.`}
      linkLabel={total > items.length ? `Tümü (${total})` : 'Vade Takvimi'}
    >
      <Items>
        {items.map(({ id, kind, title, note, dueDate, payDay, amount, currency, sourceTable, sourceId }) => (
          <Item
            key={id}
            before={<KindIcon icon={KIND_ICONS[kind]} label={MATURITY_KIND_LABELS[kind]} />}
            title={
              <ItemTitle
                hint={note ?? `${MATURITY_KIND_LABELS[kind]} kaydını aç`}
                onOpen={() =>
                  openSource({ table: sourceTable ?? undefined, id: sourceId ?? id, label: title })
                }
              >
                {title}
              </ItemTitle>
            }
            details={[
              formatDate(dueDate),
              // A day without banks is paid on the next one.
              ...(payDay === dueDate ? [] : [`${formatDate(payDay)} ödenir`]),
              dayDistanceText(daysBetween(asOf, payDay) ?? 0),
            ]}
          >
            {amount && (
              <Figure value={amount} format="money" currency={currency ?? 'TRY'} onOpenSource={openSource} />
            )}
          </Item>
        ))}
      </Items>
      {taxDeadlines.length > 0 && (
        <section aria-label="Vergi son günleri">
          <h4 className="font-medium text-muted text-xs">{`Vergi son günleri (${taxWindowDays} gün) · Vergi Takvimi'nden, yalnız bilgi`}</h4>
          <div className="max-h-56 overflow-y-auto">
            <Items>
              {taxDeadlines.map((item) => (
                <TaxDeadlineRow key={item.id} item={item} />
              ))}
            </Items>
          </div>
        </section>
      )}
    </Panel>
  );
}

/**
 * Shows a deadline for information. Settled is tested before planned, so a duty that is both gets
 * just the completed badge.
 */
function TaxDeadlineRow({
  item: { title, taxType, dueDate, daysLeft, periodLabel, planned, settled },
}: {
  item: TaxDeadline;
}) {
  const goTo = useGoTo();
  // Decides hint and click together, so a user who can't open the tax calendar isn't offered a
  // title that promises to.
  const opens = useCanOpen()(TAX_CALENDAR);
  return (
    <Item
      data-vade-turu="vergi"
      before={<KindIcon icon={ReceiptIcon} label={TAX_LABEL} />}
      title={
        <ItemTitle
          hint={opens ? `${taxType}: Vergi Takvimi'nde aç` : undefined}
          onOpen={opens && (() => void goTo({ path: TAX_CALENDAR }))}
        >
          {title}
        </ItemTitle>
      }
      details={[
        TAX_LABEL,
        formatDate(dueDate),
        dayDistanceText(daysLeft),
        periodLabel && formatMonthOrYear(periodLabel),
      ]}
    >
      {settled ? (
        <SettledBadge />
      ) : (
        planned && (
          <StatusBadge
            tone="success"
            label="Plana eklendi"
            description="Bu son gün nakit planına ödeme olarak eklendi."
          />
        )
      )}
    </Item>
  );
}

/**
 * Covers both the filed return and the payment, so that the lists of deadlines describe a finished
 * duty in the same words.
 */
export const SettledBadge = () => (
  <StatusBadge
    tone="success"
    label="Tamamlandı"
    description="Beyanname verildi; ödenecek vergi varsa ödendi."
  />
);

/**
 * The label is the accessible name of the frame and its tooltip, while the drawing inside is
 * hidden from screen readers and isn't announced twice. The icon prop is renamed to a capital
 * letter because JSX would take a lower-case tag for an HTML element.
 */
const KindIcon = ({ icon: Icon, label }: { icon: LucideIcon; label: string }) => (
  <span
    role="img"
    aria-label={label}
    title={label}
    className="grid size-7 shrink-0 place-content-center rounded-md bg-hover text-muted"
  >
    <Icon aria-hidden className="size-4" />
  </span>
);
