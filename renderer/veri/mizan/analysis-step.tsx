import { useNavigate } from '@tanstack/react-router';
import { CircleCheckIcon } from 'lucide-react';
import { TextAreaField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { ratioCountSentence } from '#shared/oran/count-sentence.ts';
import { CheckList } from './check-list.tsx';
import type { Control } from './use-trial-balance-upload.ts';

interface Props {
  control: Control | null;
  reason: string;
  onReason(reason: string): void;
}

/** What stands in the way of the analysis, and with what it will be compared. */
export function AnalysisStep({ control, reason, onReason }: Props) {
  if (!control) return null;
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

export function FinishedRun({ run, onFinish }: { run: AnalysisRunSummary; onFinish(): void }) {
  const navigate = useNavigate();
  return (
    <EmptyState
      icon={CircleCheckIcon}
      title={`Analiz tamamlandı: ${run.periodLabel}, sürüm ${run.runNo}`}
      description={ratioCountSentence(run.ratioCount, run.calculatedRatioCount)}
      action={
        <div className="flex flex-wrap justify-center gap-2">
          <Button
            autoFocus
            onClick={() => void navigate({ to: '/analiz/mali-tablolar', search: { calistirma: run.id } })}
          >
            Mali tabloları aç
          </Button>
          <Button variant="outline" onClick={onFinish}>
            Yeni belge yükle
          </Button>
        </div>
      }
    />
  );
}
