/*
 * Draws the diagnosis block of the summary: one card per area, with a status badge, the sentences
 * behind it and what changed. The area's status picks both the badge's tone and its label.
 * Sentences and causes go through one list renderer, which hands each text to OranliMetin with the
 * run's id and puts a source button after it. Empty lists, a missing-data reason and a note leave
 * no trace in the card when there is nothing to show.
 */
import { Card } from '#kit/fields/card.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { SUMMARY_AREA_STATUS_LABELS } from '#shared/rapor/degerlendirme/labels.ts';
import type { SourceRefDto } from '#shared/wire/figure-dto.ts';
import { Headed } from '../../frame/headed.tsx';
import { OranliMetin } from '../../oran/oranli-metin.tsx';
import { ScreenLink, SourceButton, SummaryBlock, type ViewProps } from './parts.tsx';

/**
 * Indexed by an area's status below, so a status added to the contract needs a tone here too.
 */
const STATUS_TONES = {
  iyi: 'success',
  izlenmeli: 'warning',
  sorunlu: 'danger',
  bilgi_bekleniyor: 'neutral',
} as const;

export function OzetTeshis({ view: { diagnosis, run } }: ViewProps) {
  // Takes the shape that sentences and causes share; estimated is optional and only adds the
  // "(tahmini)" mark. The text is also the React key, so lines within one list need distinct
  // wording.
  const told = (lines: readonly { text: string; sources: SourceRefDto[]; estimated?: boolean }[]) => (
    <ul className="grid list-disc gap-1 pl-5 text-sm marker:text-muted">
      {lines.map(({ text, sources, estimated: guessed }) => (
        <li key={text}>
          <OranliMetin text={text} runId={run.id} />
          {guessed && <span className="text-muted"> (tahmini)</span>} <SourceButton sources={sources} />
        </li>
      ))}
    </ul>
  );
  return (
    <SummaryBlock
      id="ozet-teshis"
      title="Teşhis"
      description="Her alanın durumu, en kötü göstergesine göre belirlenir."
    >
      <div className="grid gap-4 lg:grid-cols-2">
        {diagnosis.map(({ area, label, status, sentences, causes, missing: lacking, note, findingIds }) => (
          <Card
            key={area}
            title={label}
            description={findingIds.length > 0 && `${findingIds.length} bulgu`}
            actions={<StatusBadge tone={STATUS_TONES[status]} label={SUMMARY_AREA_STATUS_LABELS[status]} />}
            className="break-inside-avoid gap-3"
          >
            {sentences.length > 0 && told(sentences)}
            {causes.length > 0 && <Headed title="Ne değişti?">{told(causes)}</Headed>}
            {lacking && (
              <p className="text-muted text-sm">
                {lacking.reason} <ScreenLink screen={lacking.where} runId={run.id} />
              </p>
            )}
            {note && <p className="text-muted text-sm">{note}</p>}
          </Card>
        ))}
      </div>
    </SummaryBlock>
  );
}
