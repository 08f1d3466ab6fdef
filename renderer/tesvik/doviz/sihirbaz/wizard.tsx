/*
 * Draws the panel where a user enters a foreign currency sale, sees the support it would bring and
 * may store it as a prepared application. Calculating and saving both start from the same wizard
 * state through readWizard, so what is simulated and what is stored are read alike. A simulation
 * only fills `answer`, from which the result is rebuilt on each render. Saving does not need an
 * earlier calculation, but it validates the whole wizard first, and on success it resets the draft
 * and closes the panel.
 */
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { buildResultModel } from '#kit/wizard/engine/result.ts';
import { emptyWizardState } from '#kit/wizard/engine/state.ts';
import { validateAll } from '#kit/wizard/engine/validation.ts';
import { useResultOf } from '#kit/wizard/use-result-of.ts';
import { useWizardDraft } from '#kit/wizard/use-wizard-draft.ts';
import { WizardShell } from '#kit/wizard/wizard-shell.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { call } from '../../../app/api/call.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { useOpenFile, useWriteReason } from '../screen.ts';
import { DOVIZ_SIHIRBAZI } from './definition.ts';
import { basisLine, calculationSteps, nextActions, readWizard, withExample } from './reading.ts';

type Answer = OperationOutput<'dovizDonusum.simule'>;

/** Shows what a sale would bring before anything is stored. */
export function SaleWizard({ onClose }: { onClose(): void }) {
  const { screen, selected } = useOpenFile();
  const { companyId } = screen;
  const fileId = selected.file.id;
  const { user } = useAuth();
  const writeReason = useWriteReason();
  const { mutateAsync, isPending: saving } = useApiMutation('dovizDonusum.islemKaydet');
  const [state, setState] = useState(() => emptyWizardState(DOVIZ_SIHIRBAZI, false));
  /** null: the last run gave nothing. */
  const [answer, setAnswer] = useResultOf<Answer | null>(state);
  const [calculating, setCalculating] = useState(false);
  // One object serves both the draft hook and WizardShell, so the two work on the same definition,
  // state and setter.
  const wizard = { definition: DOVIZ_SIHIRBAZI, state, onChange: setState };
  const draft = useWizardDraft(wizard, { companyId, periodId: null, userId: user?.id ?? '' });

  // Any failure, in reading or in the call, sets the answer to null, so figures of an earlier run
  // do not stay beside a new error.
  const calculate = async () => {
    const reading = readWizard(state);
    if (!reading.ok) {
      setAnswer(null);
      return notifyError(new ZvError('DOGRULAMA', reading.message));
    }
    setCalculating(true);
    try {
      setAnswer(await call('dovizDonusum.simule', { companyId, fileId, ...reading.sale }));
    } catch (error) {
      setAnswer(null);
      notifyError(error);
    } finally {
      // Runs after success and failure alike; otherwise a failed call would leave the shell in its
      // calculating state.
      setCalculating(false);
    }
  };

  // Sends the same sale as the simulation, plus the state 'hazirlik' and an empty reference and
  // note. The sale is read again here and not taken from the last answer.
  const save = async () => {
    const reading = readWizard(state);
    if (!reading.ok) return notifyError(new ZvError('DOGRULAMA', reading.message));
    // readWizard covers only awaited inputs and conversion, so the wizard's own rules are checked
    // as well. Only the first issue is reported.
    const [issue] = validateAll(DOVIZ_SIHIRBAZI, state);
    if (issue) return notifyError(new ZvError('DOGRULAMA', issue.message));
    try {
      await mutateAsync({
        companyId,
        fileId,
        ...reading.sale,
        state: 'hazirlik',
        reference: null,
        note: null,
      });
      notifySuccess(
        'İşlem başvuru hazırlığı olarak kaydedildi. Limit tüketilmedi; belgeleri aşağıdaki listeden izleyin.',
      );
      // Comes after the write has succeeded, so a failed save keeps both the draft and the open
      // panel for another try. The draft is reset before the panel closes.
      await draft.startOver();
      onClose();
    } catch (error) {
      notifyError(error);
    }
  };

  // `answer` has three cases: undefined before a run, which gives no steps below; null after a
  // failed one, which gives the single explaining row; and an answer, whose calculation may itself
  // be null.
  const calculation = answer?.calculation ?? null;
  const result = buildResultModel({
    definition: DOVIZ_SIHIRBAZI,
    state,
    calcSteps: answer === undefined ? [] : calculationSteps(calculation, state),
    basis: calculation?.parameters.map(basisLine) ?? [],
    nextActions: calculation ? nextActions(calculation, answer?.documents ?? []) : [],
  });
  return (
    <section aria-label="Destek hesabı" className="grid min-w-0 gap-4">
      <header className="flex flex-wrap items-center gap-2">
        <h2 className="mr-auto font-semibold">Yeni satışın desteğini hesapla</h2>
        <Button
          variant="ghost"
          size="sm"
          disabled={draft.undecided}
          onClick={() => {
            // The example is put in by this button and not through the shell, so the draft is told
            // of the change here, before the state is replaced.
            draft.noteChange();
            setState(withExample(state));
          }}
        >
          Örnekle doldur
        </Button>
        <ActionButton
          size="sm"
          permission="create"
          module="uyum"
          disabledReason={writeReason}
          disabled={saving || draft.undecided}
          onClick={save}
        >
          {saving ? 'Kaydediliyor…' : 'Başvuru hazırlığı olarak kaydet'}
        </ActionButton>
        <Button variant="outline" size="sm" onClick={onClose}>
          Kapat
        </Button>
      </header>
      <WizardShell
        {...wizard}
        draft={draft}
        result={result}
        onCalculate={calculate}
        calculating={calculating}
      />
    </section>
  );
}
