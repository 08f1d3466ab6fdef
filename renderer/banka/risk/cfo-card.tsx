/*
 * Draws one card of the risk analysis from finished figures and texts, leaving out the list of
 * extras and the line of sources when they are empty.
 */
import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import type { BankCfoCard } from '#shared/contracts/banka/risk.ts';
import { CashPlanLinkedText } from '../frame/cash-plan-text.tsx';

export function CfoCardView({ card, currency }: { card: BankCfoCard; currency: string }) {
  // An extra may bring its own currency and otherwise takes the card's: on a TRY card, an extra
  // marked USD is shown in USD and an unmarked one in TRY. The action text goes through
  // CashPlanLinkedText, while the comment is printed as it is.
  const { title, figure, extras, comment, action, basis } = card;
  return (
    <Card title={title} className="gap-2">
      <Figure value={figure} currency={currency} align="left" className="font-semibold text-xl" />
      {extras.length > 0 && (
        <dl className="grid gap-1 text-sm">
          {extras.map((extra, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two banks may have one name
            <div key={index} className="flex items-center justify-between gap-4">
              <dt className="text-muted">{extra.label}</dt>
              <dd>
                <Figure value={extra.figure} currency={extra.currency ?? currency} />
              </dd>
            </div>
          ))}
        </dl>
      )}
      <p className="text-sm">
        <span className="font-medium">Yorum: </span>
        {comment}
      </p>
      <p className="text-sm">
        <span className="font-medium">Aksiyon: </span>
        <CashPlanLinkedText text={action} />
      </p>
      {basis.length > 0 && <p className="text-muted text-xs">Dayanak: {basis.join(' · ')}</p>}
    </Card>
  );
}
