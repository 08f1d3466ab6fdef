/*
 * Draws the findings block, which joins two separate sets from the same view. The ranked findings
 * of the run come first as an ordered list, each with its severity, reason, source button, screen
 * link and, if it has one, a money figure that opens its source. The findings recorded as open for
 * the period follow in their own card, drawn by StoredFindings. Neither set is sorted or cut here,
 * so both keep the order and length in which the view delivers them.
 */
import { Card } from '#kit/fields/card.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { SEVERITY_TONES } from '#kit/page/tones.ts';
import type { FindingsAttention } from '#shared/contracts/ozet/ozet.ts';
import { SUMMARY_SEVERITY_LABELS } from '#shared/rapor/degerlendirme/labels.ts';
import { useOpenSource } from '../../../app/links/use-links.ts';
import { OranliMetin } from '../../oran/oranli-metin.tsx';
import { ScreenLink, SourceButton, SummaryBlock, type ViewProps } from './parts.tsx';

/**
 * The two sets are tested apart: with no ranked finding the description says so and the list is
 * left out, yet the card of recorded findings still appears when bulgular.sayi is above zero.
 * findingCount is the number of candidates, not of rows, so 14 candidates with 10 findings read
 * "14 aday bulgu" above ten rows. A finding without moneyImpact leaves the third grid column
 * empty.
 */
export function OzetBulgular({ view: { findings, findingCount, bulgular, run } }: ViewProps) {
  const openSource = useOpenSource();
  return (
    <SummaryBlock
      id="ozet-bulgular"
      title="En önemli bulgular"
      description={
        findings.length
          ? `${findingCount} aday bulgu şiddetine, verinin kesinliğine ve tutar etkisine göre sıralandı.`
          : 'Bu çalıştırmada öne çıkan bulgu yok.'
      }
    >
      {findings.length > 0 && (
        <ol className="divide-y rounded-lg border bg-surface shadow-raised">
          {findings.map(
            ({ id, severity, title, reason, moneyImpact, sourceLabel, sources, screen, screenParams }) => (
              <li
                key={id}
                className="grid break-inside-avoid grid-cols-[4.5rem_minmax(0,1fr)_auto] items-start gap-3 px-4 py-3"
              >
                <StatusBadge
                  tone={SEVERITY_TONES[severity]}
                  label={SUMMARY_SEVERITY_LABELS[severity]}
                  hideSymbol
                  className="justify-self-start"
                />
                <div className="grid gap-1">
                  <h3 className="font-medium">
                    <OranliMetin text={title} runId={run.id} />
                  </h3>
                  <p className="text-sm">{reason}</p>
                  <p className="flex flex-wrap items-center gap-x-3 text-muted text-xs">
                    {sourceLabel}
                    <SourceButton sources={sources} />
                    <ScreenLink screen={screen} runId={run.id} params={screenParams} />
                  </p>
                </div>
                {moneyImpact && (
                  <div className="text-right">
                    <Figure
                      value={moneyImpact}
                      format="money"
                      onOpenSource={openSource}
                      className="font-medium"
                    />
                    <span className="text-muted text-xs">Tutar etkisi</span>
                  </div>
                )}
              </li>
            ),
          )}
        </ol>
      )}
      {bulgular.sayi > 0 && (
        <Card
          title="Kayıtlı açık bulgular"
          description={`Bu dönemde ${bulgular.kritik} kritik, ${bulgular.yuksek} yüksek önemde açık bulgu kayıtlı.`}
        >
          <StoredFindings findings={bulgular.ilk} />
        </Card>
      )}
    </SummaryBlock>
  );
}

/**
 * Shares the severity tones with the ranked list but takes its label from the record's own
 * severityLabel, not from SUMMARY_SEVERITY_LABELS. The rows are plain text with no source button
 * or screen link.
 */
function StoredFindings({ findings }: { findings: FindingsAttention['ilk'] }) {
  return (
    <ul className="grid gap-2">
      {findings.map(({ id, severity, severityLabel, title, sourceTypeLabel }) => (
        <li key={id} className="flex items-start gap-2">
          <StatusBadge tone={SEVERITY_TONES[severity]} label={severityLabel} hideSymbol />
          <span>
            {title} <span className="text-muted text-xs">{sourceTypeLabel}</span>
          </span>
        </li>
      ))}
    </ul>
  );
}
