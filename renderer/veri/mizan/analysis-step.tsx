/*
 * Shows the last step before an analysis and the message after it. AnalysisStep draws what
 * `control` reports and passes the typed reason up to its caller, which owns that text.
 * FinishedRun turns a run's summary into the finished-upload panel, with a link that carries the
 * run's id.
 */
import { TextAreaField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { ratioCountSentence } from '#shared/oran/count-sentence.ts';
import { FinishedUpload } from '../belge-yukle/finished-upload.tsx';
import { CheckList } from './check-list.tsx';
import type { Control } from './use-trial-balance-upload.ts';

interface Props {
  /**
   * Null draws nothing at all, not even an empty frame.
   */
  control: Control | null;
  reason: string;
  onReason(reason: string): void;
}

/** What stands in the way of the analysis, and with what it will be compared. */
export function AnalysisStep({ control, reason, onReason }: Props) {
  if (!control) return null;
  // The flags are independent: a blocking error and the request for a reason can appear together.
  // `blocking` just adds a notice here, so stopping the analysis is up to the caller, as is
  // checking that a required reason was given.
  const { blocking, requiresAcceptance, checks, previousRun } = control;
  return (
    <div className="grid gap-4">
      {blocking && (
        <Notice tone="danger">
          Mizanda kritik veri hatası var. Önizlemeye dönüp satırları düzeltin ya da dosyayı yeniden yükleyin.
        </Notice>
      )}
      <CheckList checks={checks} />
      {previousRun && (
        <p className="text-muted text-sm">
          Sonuçlar {previousRun.periodLabel} döneminin {previousRun.runNo}. sürümüyle karşılaştırılacak.
        </p>
      )}
      {requiresAcceptance && (
        <TextAreaField
          label="Uyarıları kabul gerekçesi"
          required
          maxLength={500}
          value={reason}
          onChange={onReason}
          hint="Gerekçeniz analizle birlikte saklanır."
        />
      )}
    </div>
  );
}

/**
 * The run's id travels in the link as `calistirma`, next to the path of the statements page.
 */
export const FinishedRun = ({ run, onFinish }: { run: AnalysisRunSummary; onFinish(): void }) => (
  <FinishedUpload
    title={`Analiz tamamlandı: ${run.periodLabel}, sürüm ${run.runNo}`}
    description={ratioCountSentence(run.ratioCount, run.calculatedRatioCount)}
    result={{
      label: 'Mali tabloları aç',
      path: '/analiz/mali-tablolar',
      search: { calistirma: run.id },
    }}
    onFinish={onFinish}
  />
);
