/*
 * Holds the smaller pieces of the tax calendar screen: the phase badge, the cash plan list, the
 * card of approaching deadlines and the button that refreshes the calendar from GİB. The pieces
 * draw what the calendar view hands them and keep no state beyond the pending update. Adding a
 * payment plan is left to the caller through `onPlan`, so that the card needs no form of its own.
 */
import { RefreshCwIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { TaxCalendarItem, TaxCalendarView } from '#shared/contracts/takvim/vergi-takvimi.ts';
import { isTaxDeadline } from '#shared/parametre/tax-deadline.ts';
import { phaseText, type TaxCalendarPhase } from '#shared/takvim/vergi/calendar.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

/**
 * The `Record` over the phase type makes a newly added phase a type error until it has a tone
 * here.
 */
const PHASE_TONES: Readonly<Record<TaxCalendarPhase, Tone>> = {
  gecmis: 'neutral',
  bugun: 'danger',
  yaklasan: 'warning',
  ileride: 'info',
};

/**
 * Colour is kept for rows that count as tax deadlines. Another row stays neutral even when its
 * phase is `bugun`, though its label still comes from `phaseText`.
 */
export const PhaseBadge = ({ item }: { item: TaxCalendarItem }) => (
  <StatusBadge tone={isTaxDeadline(item) ? PHASE_TONES[item.phase] : 'neutral'} label={phaseText(item)} />
);

/**
 * Plain text rather than markup, because the table also uses it as the value of its plan column.
 */
export const planText = ({
  companyName,
  amountMinor,
  currency,
  isUnseenInBank,
}: TaxCalendarItem['plans'][number]) =>
  `${companyName}: ${formatMoneyMinor(amountMinor, currency)}${isUnseenInBank ? ' (yüklenen ekstrede görünmüyor)' : ''}`;

export function PlanChips({ item: { plans } }: { item: TaxCalendarItem }) {
  if (!plans.length) return <span className="text-muted">{EMPTY_VALUE}</span>;
  return (
    <ul className="text-sm tabular-nums">
      {plans.map((plan) => (
        <li key={plan.cashflowItemId}>{planText(plan)}</li>
      ))}
    </ul>
  );
}

/**
 * Lists `attention` in the order and extent it arrives; `attentionDays` only fills the wording, so
 * changing it here would not change which items appear. With no items, the view's `endNote` takes
 * the place of the standard sentence.
 */
export function AttentionCard({
  view: { attention, attentionDays: days, endNote },
  onPlan,
}: {
  view: TaxCalendarView;
  onPlan(item: TaxCalendarItem): void;
}) {
  return (
    <Card
      className="low:order-last"
      title={`Önümüzdeki ${days} gün`}
      description={`Bugünden itibaren ${days} gün içinde son günü gelen yükümlülükler. Alarm taraması bunları Nakit ve ödemeler > Günlük Finans ekranının Bugün sekmesine de uyarı olarak taşır.`}
    >
      {attention.length ? (
        <ul className="divide-y">
          {attention.map((item) => (
            <li key={item.id} className="flex items-center gap-3 py-2">
              <div className="min-w-0 flex-1">
                <p className="font-medium" title={item.note ?? undefined}>
                  {item.title}
                </p>
                <p className="text-muted text-sm">
                  Son gün {formatDate(item.dueDate)} · {item.taxType} · {item.sourceLabel}
                </p>
                {item.plans.length > 0 && <PlanChips item={item} />}
              </div>
              <PhaseBadge item={item} />
              <ActionButton
                variant="outline"
                size="sm"
                permission="create"
                module="uyum"
                onClick={() => onPlan(item)}
              >
                Ödeme planına ekle
              </ActionButton>
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-muted">
          {endNote ?? `Önümüzdeki ${days} gün içinde son günü gelen yükümlülük yok.`}
        </p>
      )}
    </Card>
  );
}

export function GibUpdateButton() {
  // A call can succeed without changing the calendar. Only the status `guncellendi` is announced
  // as a success; any other status shows its message as information.
  const update = useApiMutation('uyum.takvimGuncelle', {
    onSuccess: ({ status, message }) =>
      status === 'guncellendi' ? notifySuccess(message) : notifyInfo(message),
    onError: notifyError,
  });
  return (
    <ActionButton
      variant="outline"
      permission="edit"
      module="uyum"
      disabled={update.isPending}
      onClick={() => update.mutate({})}
    >
      <RefreshCwIcon />
      {update.isPending ? 'GİB okunuyor…' : 'GİB takvimini şimdi güncelle'}
    </ActionButton>
  );
}
