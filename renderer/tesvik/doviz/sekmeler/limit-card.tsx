/*
 * Draws one limit as a card: how fresh its confirmation is, the period it covers, four figures and
 * the remaining notes. No amount is worked out here; the figures arrive ready in the limit, and
 * the card chooses labels and emphasis.
 */
import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { DdLimit } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { DD_LIMIT_TURU_ADLARI, type TeyitGuncelligi } from '#shared/tesvik/doviz/limit.ts';
import { formatDate } from '#shared/text/dates.ts';

/**
 * The entries are spread into StatusBadge, so label and tone must keep the names of its props.
 */
const FRESHNESS: Readonly<Record<TeyitGuncelligi, { label: string; tone: Tone }>> = {
  guncel: { label: 'Teyit güncel', tone: 'success' },
  eski: { label: 'Teyit eski', tone: 'warning' },
  denetlenmiyor: { label: 'Güncellik denetlenmiyor', tone: 'neutral' },
  yok: { label: 'Teyit yok', tone: 'danger' },
};

export function LimitCard({ limit }: { limit: DdLimit }) {
  const { period, confirmationDate, notes } = limit;
  // An amount taken from the legislation must not pass for one that the bank confirmed, so the
  // label says so. Any other basis reads as confirmed.
  const confirmed =
    limit.limitBasis === 'mevzuat' ? 'Talimattaki azami tutar (teyit değil)' : 'Teyitli limit';
  // Order counts: the last line is set in bold by its position, so a new line belongs above the
  // remaining amount. The labels double as React keys and must differ. Without a confirmation date
  // the first label simply ends before the brackets.
  const lines = [
    [`${confirmed}${confirmationDate ? ` (${formatDate(confirmationDate)})` : ''}`, limit.confirmedLimit],
    ['Program kayıtlarındaki kullanım', limit.localUsage],
    ['Girilen harici kullanım', limit.externalUsage],
    ['Tahmini kalan (kesin değil)', limit.remaining],
  ] as const;
  return (
    <Card
      title={DD_LIMIT_TURU_ADLARI[limit.limitType]}
      actions={<StatusBadge {...FRESHNESS[limit.confirmationFreshness]} />}
    >
      <p className="text-muted text-sm">
        Limit kullanım dönemi: {formatDate(period.start)} – {formatDate(period.end)}
        {period.prorated && ' (ilk dönem; kıst dönem katsayısı uygulanır)'}
      </p>
      <dl className="grid gap-1.5 text-sm">
        {lines.map(([label, figure], index) => (
          <div key={label} className="flex items-baseline justify-between gap-4">
            <dt className={index === lines.length - 1 ? 'font-medium' : 'text-muted'}>{label}</dt>
            <dd className={index === lines.length - 1 ? 'font-semibold' : undefined}>
              <Figure value={figure} />
            </dd>
          </div>
        ))}
      </dl>
      {/* The first note is the headline, which the card says itself. */}
      {notes.length > 1 && (
        <ul className="grid gap-1 text-muted text-sm">
          {notes.slice(1).map(eachText((note, key) => <li key={key}>{note}</li>))}
        </ul>
      )}
    </Card>
  );
}
