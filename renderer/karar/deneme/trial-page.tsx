/*
 * Frames a trial screen: a header with the save and report buttons, the screen's own form as
 * children, the list of saved trials and the drawer that names a new one. The save button opens
 * the drawer, the drawer sends the calculated trial to `decisionTrials.save`, and success closes
 * it. Props that the page doesn't name go on to SavedTrials, though `tool` also narrows the
 * report.
 */
import { Save } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { fieldErrorsOf } from '#kit/fields/field-conversion.ts';
import { todayLocal } from '#kit/fields/today.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { ScopeNeeded } from '#renderer/app/context/scope-needed.tsx';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { DECISION_TRIALS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { SaveDrawer } from '../form/save-drawer.tsx';
import { useKararScope } from '../form/scope.ts';
import { SavedTrials, type SavedTrialsProps } from './saved-trials.tsx';

export const TRIAL_FIELDS = 'grid grid-cols-2 items-start gap-x-4 gap-y-3';

interface Props extends SavedTrialsProps {
  /**
   * Also starts the suggested name of a saved trial, followed by today's date.
   */
  title: string;
  description: string;
  /** What was calculated, not what the form holds now. */
  trial: OperationInput<'decisionTrials.save'>['trial'] | null;
  /** The form has changed since. */
  stale: boolean;
  savedText: string;
  children: ReactNode;
}

/** What the trial screens share: saving what was calculated, and the list of what was saved. */
export function TrialPage({ title, description, trial, stale, savedText, children, ...list }: Props) {
  const { companyId, companyLabel, companyReason } = useKararScope();
  // Tells whether the drawer is open; a request under way is `save.isPending`.
  const [saving, setSaving] = useState(false);
  // Only success closes the drawer. After a failure it stays open, with the error as a message
  // and, where it names fields, under them.
  const save = useApiMutation('decisionTrials.save', {
    onSuccess() {
      notifySuccess(savedText);
      setSaving(false);
    },
    onError: notifyError,
  });
  // A missing company is given as the reason before a missing calculation. When the form is stale
  // the drawer warns, but the calculated trial can still be saved. An empty note is sent as null.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-4">
      <PageHeader
        title={title}
        description={description}
        ozet={false}
        actions={
          <>
            <ActionButton
              variant="outline"
              permission="create"
              module="karar"
              disabledReason={companyReason ?? (trial ? null : 'Önce hesaplayın.')}
              onClick={() => {
                // Drops the error of an earlier attempt, which the drawer would otherwise show
                // again.
                save.reset();
                setSaving(true);
              }}
            >
              <Save /> Kaydet
            </ActionButton>
            <RaporAlDugmesi
              code={DECISION_TRIALS_REPORT_CODE}
              params={{ ...(companyId && { sirket: companyId }), arac: list.tool }}
            />
          </>
        }
      />
      {companyReason && <ScopeNeeded compact description={companyReason} />}
      {children}
      <SavedTrials {...list} />
      <SaveDrawer
        open={saving}
        onOpenChange={setSaving}
        title="Denemeyi kaydet"
        description="Hesaplanan koşullar ve sonuç saklanır; gerçek bir işlem oluşturulmaz."
        context={`Şirket: ${companyLabel}`}
        defaultName={`${title} ${formatDate(todayLocal())}`}
        stale={stale}
        submitting={save.isPending}
        errors={fieldErrorsOf(save.error)}
        onSave={({ name, note }) =>
          companyId && trial && save.mutate({ companyId, title: name, note: note || null, trial })
        }
      />
    </div>
  );
}
