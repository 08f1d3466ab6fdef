/*
 * Draws the steps that every bank list import shares: file, settings, preview, check and the final
 * word before applying. The calling wizard supplies the settings fields, the preview query and a
 * review function; the review's output fills the later steps. The step and the picked file live in
 * the list session, so this component keeps no state of its own. One reason per step decides
 * whether the user may go on.
 */
import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { FileStep } from '#kit/steps/file-step.tsx';
import { ImportWizard } from '#kit/steps/import-wizard.tsx';
import { SummaryList } from '#kit/steps/summary-list.tsx';
import { Facts } from '../frame/facts.tsx';
import { useBankaScope } from '../frame/scope.ts';
import { type ListImport, STEP } from './choices.ts';

/** What a kind of list makes of its preview. */
export interface Review {
  table: ReactNode;
  /** Why the preview can't be left. */
  emptyReason?: string | false;
  facts: Readonly<Record<string, ReactNode>>;
  notes?: ReactNode;
  /**
   * Any number above 0 blocks the check step until those lines are mended or taken out.
   */
  errorCount: number;
  /** Why there is nothing to apply. */
  idleReason: string | false;
  /** What applying will do. */
  outcome: string;
}

interface Props<Preview> {
  list: ListImport;
  help: string;
  settings: ReactNode;
  settingsReason: string | false;
  preview: UseQueryResult<Preview>;
  review(preview: Preview): Review;
  onApply(): void;
  applying: boolean;
}

/**
 * What is left in applying after the named props, onApply and the applying flag, goes to
 * ImportWizard unchanged.
 */
export function ListWizard<Preview>({
  list,
  help,
  settings,
  settingsReason,
  preview,
  review,
  ...applying
}: Props<Preview>) {
  const { session, step } = list;
  const { companyName } = useBankaScope();
  // A failed refetch can leave the earlier answer in data, so the error is tested as well;
  // otherwise an outdated preview would be shown as current.
  const shown = step >= STEP.preview && preview.data && !preview.error ? review(preview.data) : null;
  const waiting = preview.isFetching && 'Önizleme hazırlanıyor.';
  // Read by step number, so the order must match STEP. On the check step a running fetch comes
  // first, then bad lines, then idleReason: with 2 bad lines and nothing to apply, the user reads
  // about the bad lines. A step past the end finds undefined, which becomes null and blocks
  // nothing.
  const reasons = [
    !session && 'Önce bir dosya seçin.',
    settingsReason,
    waiting || (shown ? shown.emptyReason : 'Önizleme alınamadı.'),
    shown
      ? waiting ||
        (shown.errorCount > 0 && 'Hatalı satırları düzeltin veya Önizleme adımında çıkarın.') ||
        shown.idleReason
      : 'Önizleme yok.',
  ];
  // Stands in while there is no usable preview: a retry notice after an error, a placeholder while
  // loading.
  const unread = preview.error ? (
    <QueryErrorNotice what="Önizleme" error={preview.error} onRetry={preview.refetch} />
  ) : (
    <Skeleton className="h-40" />
  );
  return (
    <ImportWizard
      {...applying}
      step={step}
      onStepChange={list.setStep}
      nextDisabledReason={reasons[step] || null}
      summary={
        <SummaryList items={{ Şirket: companyName(list.input.companyId), Dosya: session?.fileName }} />
      }
    >
      <div className="grid grid-cols-1 gap-4">
        {step === STEP.file && (
          <FileStep
            help={help}
            module="banka"
            file={session}
            content={`${session?.sheets.length} sayfa okundu`}
            picking={list.picking}
            onPick={list.pick}
            note="Dosya yalnız bu bilgisayarda okunur. PDF ve resim dosyaları bu sihirbazda desteklenmez; xlsx, xls ve csv kullanılabilir."
          >
            {session?.warnings.map(
              eachText((warning, key) => (
                <p key={key} className="text-warning">
                  {warning}
                </p>
              )),
            )}
          </FileStep>
        )}
        {step === STEP.settings && settings}
        {step >= STEP.preview && (shown ? shown.notes : unread)}
        {step === STEP.preview && shown?.table}
        {step >= STEP.check && shown && <Facts items={shown.facts} />}
        {step > STEP.check && <p className="text-sm">{shown?.outcome}</p>}
      </div>
    </ImportWizard>
  );
}
