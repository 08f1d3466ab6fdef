/*
 * Draws the certificates as a scrolling grid of buttons and keeps no choice of its own: a click
 * reports the certificate's id, and the parent answers by passing it back as `chosen`. An active
 * certificate shows its finished stages and current stage, any other its status label. Warning and
 * support counts are added only above zero.
 */
import { classes } from '#kit/classes.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { YasamOzeti } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { TESVIK_CERTIFICATE_STATUS_LABELS } from '#shared/tesvik/yatirim/records.ts';
import { LEVEL_LABELS, LEVEL_TONE } from '../yatirim/belge/panel.tsx';

interface Props {
  cards: YasamOzeti['cards'];
  /**
   * Compared with each card's id; when undefined or not among the cards, no button appears
   * pressed.
   */
  chosen: string | undefined;
  /**
   * Puts the company name before the subject. Empty parts are filtered out before joining, so no
   * stray separator is left.
   */
  withCompany: boolean;
  /**
   * Also called when the card already chosen is clicked again.
   */
  onChoose(certificateId: string): void;
}

/** One card for each certificate; the tabs below show the chosen one. */
export const CertificateCards = ({ cards, chosen, withCompany, onChoose }: Props) => (
  <ul
    aria-label="Teşvik belgeleri"
    className="grid max-h-64 grid-cols-[repeat(auto-fill,minmax(17rem,1fr))] gap-3 overflow-y-auto p-0.5"
  >
    {cards.map((card) => (
      <li key={card.certificateId}>
        <button
          type="button"
          aria-pressed={card.certificateId === chosen}
          title={card.headline}
          onClick={() => onChoose(card.certificateId)}
          className={classes(
            'grid h-full w-full content-start gap-1 rounded-lg border bg-surface p-3 text-left hover:border-field-border',
            card.certificateId === chosen && 'border-accent bg-accent-soft',
          )}
        >
          <span className="flex items-center justify-between gap-2">
            <span className="truncate font-semibold">{card.certificateNo}</span>
            <StatusBadge label={LEVEL_LABELS[card.level]} tone={LEVEL_TONE[card.level]} />
          </span>
          <span className="truncate text-sm">
            {[withCompany && card.companyName, card.subject].filter(Boolean).join(' · ')}
          </span>
          <span className="text-muted text-xs">
            {card.status === 'aktif'
              ? `${card.doneCount} / ${card.applicableCount} aşama tamam · şimdi: ${card.currentStage}`
              : TESVIK_CERTIFICATE_STATUS_LABELS[card.status]}
            {card.riskCount > 0 && ` · ${card.riskCount} uyarı`}
            {card.supportCount > 0 && ` · ${card.supportCount} destek`}
          </span>
        </button>
      </li>
    ))}
  </ul>
);
