/*
 * Runs one assessment from opening to saving: it fills the wizard, keeps a draft, asks for a
 * preview and stores the record. The answers live as texts in one wizard state, and both
 * calculating and saving pass them through `assessmentInputOf` first. Calculating brings back an
 * evaluation that feeds the steps, the next actions and the view below, while saving works without
 * one. Origin and definition are taken once, on the first render, so later props for another
 * record have no effect until the component is mounted anew.
 */
import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { buildResultModel } from '#kit/wizard/engine/result.ts';
import { valuesOf, type WizardState } from '#kit/wizard/engine/state.ts';
import { missingFields } from '#kit/wizard/engine/validation.ts';
import { useResultOf } from '#kit/wizard/use-result-of.ts';
import { useWizardDraft } from '#kit/wizard/use-wizard-draft.ts';
import { WizardShell } from '#kit/wizard/wizard-shell.tsx';
import { yasamAssessmentSave } from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { YasamOnizlemesi } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { call } from '../../../app/api/call.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { assessmentDefinition, type CertificateChoice } from './definition.ts';
import { EvaluationView } from './evaluation-view.tsx';
import { type AssessmentOrigin, assessmentInputOf, initialState, withCodeChecked } from './reading.ts';
import { assessmentCalcSteps, assessmentNextActions } from './result.ts';

interface Props extends AssessmentOrigin {
  companyId: string;
  /** The company's own. */
  certificates: readonly CertificateChoice[];
  /**
   * Called after a successful save and also by the button back to the list, so it does not mean
   * that something was stored.
   */
  onDone(): void;
}

/** Draw it with a `key` of its own for every assessment and company. */
export function AssessmentWizardView({ companyId, certificates, onDone, ...given }: Props) {
  // What was typed over one version of a record must not replace a newer one, of which the list may hear meanwhile.
  const [origin] = useState<AssessmentOrigin>(given);
  const { saved, certificate } = origin;
  const { user } = useAuth();
  // Correcting a record puts its version into the key: id a1 at version 3 gives
  // `tesvik.degerlendirme.a1.3`, and version 4 gets a key of its own. New assessments use the
  // certificate's id or 'yeni'. The list of certificates is also fixed here for as long as the
  // view is open.
  const [definition] = useState(() =>
    assessmentDefinition(saved ? `${saved.id}.${saved.version}` : (certificate?.id ?? 'yeni'), certificates),
  );
  const [state, setState] = useState(() => initialState(definition, origin));
  // The default turns undefined into null, which is what the functions in result.ts expect when
  // there is no evaluation.
  const [evaluation = null, setEvaluation] = useResultOf<YasamOnizlemesi>(state);
  const [calculating, setCalculating] = useState(false);
  const { mutateAsync: save, isPending: saving } = useApiMutation('tesvikYasam.assessmentSave');

  // Every edit made in the shell comes through here, so that a changed code cannot keep its
  // earlier verification.
  const change = (next: WizardState) => setState(withCodeChecked(definition, state, next));
  const wizard = { definition, state, onChange: change };
  const kept = useWizardDraft(wizard, { companyId, periodId: null, userId: user?.id ?? '' });
  const draft = {
    ...kept,
    // Goes back to the opening state, not to an empty one, so a saved record shows its stored
    // answers again. The form is reset once the stored draft has been dealt with.
    startOver: async () => {
      await kept.startOver();
      setState(initialState(definition, origin));
    },
  };

  // Shared by calculating and saving. Null means that the user has already been told what is
  // wrong, so callers just stop.
  const read = () => {
    const reading = assessmentInputOf(companyId, valuesOf(state));
    if (!reading.ok) notifyError(new ZvError('DOGRULAMA', reading.message));
    return reading.ok ? reading.input : null;
  };
  const calculate = async () => {
    const input = read();
    if (!input) return;
    setCalculating(true);
    try {
      setEvaluation(await call('tesvikYasam.assessmentPreview', input));
    } catch (error) {
      notifyError(error);
    } finally {
      // In `finally`, so the wizard also leaves its calculating state after a failed request.
      setCalculating(false);
    }
  };
  // Checks, saves, clears the draft and leaves, in that order. A failed save skips the last two
  // steps and keeps the typed answers on screen.
  const keep = async () => {
    const input = read();
    if (!input) return;
    // The wizard has no field for the note, so the stored one is carried along; without this a
    // correction would erase it. Id and version are added just for an existing record and are
    // absent for a new one.
    const record = {
      ...input,
      note: saved?.note ?? null,
      ...(saved && { id: saved.id, version: saved.version }),
    };
    // Checks the record against the save contract before any request is sent, and reports the
    // first problem alone.
    const [issue] = yasamAssessmentSave.input.safeParse(record).error?.issues ?? [];
    if (issue) {
      notifyError(new ZvError('DOGRULAMA', issue.message));
      return;
    }
    try {
      await save(record);
      notifySuccess('Değerlendirme girdileri kaydedildi.');
      await draft.startOver();
      onDone();
    } catch (error) {
      notifyError(error);
    }
  };

  // Keeps the labels of fields that are missing because they are empty; `missingFields` can give
  // other reasons, which do not belong in a list of missing answers.
  const empty = missingFields(definition, state).flatMap(({ reason, label }) =>
    reason === 'bos' ? [label] : [],
  );
  // Rebuilt on each render. Before the first calculation the steps stay empty if nothing is
  // missing; otherwise they already name what has to be filled in.
  const result = buildResultModel({
    definition,
    state,
    calcSteps: evaluation || empty.length ? assessmentCalcSteps(evaluation, empty) : [],
    basis: [],
    nextActions: assessmentNextActions(evaluation),
  });
  return (
    <section aria-label={definition.title} className="grid min-w-0 grid-cols-1 gap-4">
      <header className="flex flex-wrap items-center gap-2">
        <h2 className="mr-auto font-semibold">{saved?.title ?? 'Yeni değerlendirme'}</h2>
        <ActionButton
          size="sm"
          permission={saved ? 'edit' : 'create'}
          module="tesvik"
          disabled={saving || draft.undecided}
          onClick={() => void keep()}
        >
          {saving ? 'Kaydediliyor…' : 'Değerlendirmeyi kaydet'}
        </ActionButton>
        <Button variant="outline" size="sm" onClick={onDone}>
          Listeye dön
        </Button>
      </header>
      <WizardShell
        {...wizard}
        draft={draft}
        result={result}
        onCalculate={() => void calculate()}
        calculating={calculating}
      >
        {evaluation && <EvaluationView evaluation={evaluation} />}
      </WizardShell>
    </section>
  );
}
