/*
 * Draws an input wizard either step by step or on one page and decides when its input may be
 * calculated. The caller holds the wizard state, while the shell keeps which steps were tried and
 * whether a result is awaited. Edits, step changes and mode switches go through one function that
 * tells the draft keeper before the caller gets the new state. Submitting validates first: a fault
 * gets the focus, otherwise the wizard moves on, and it calculates from the check step, the result
 * step or the single page.
 */
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { notifyError } from '../messages/toasts.ts';
import { showResult } from '../page/use-result-in-view.ts';
import { Button } from '../primitives/button.tsx';
import { WizardFooter } from '../steps/wizard-footer.tsx';
import {
  findField,
  isDataStep,
  WIZARD_STEPS,
  type WizardDefinition,
  type WizardStepId,
} from './engine/definition.ts';
import { canAdvance, stepSummaries } from './engine/progress.ts';
import type { WizardResultModel } from './engine/result.ts';
import { goToStep, type WizardState } from './engine/state.ts';
import { validateAll, validateStep } from './engine/validation.ts';
import { StepFields, visibleFields } from './fields/step-fields.tsx';
import { ResumeOffer } from './resume-offer.tsx';
import { CheckStep, Issues } from './steps/check-step.tsx';
import { ResultView } from './steps/result-view.tsx';
import { StepList } from './steps/step-list.tsx';
import { useStepFocus } from './steps/use-step-focus.ts';
import type { WizardDraftKeeper } from './use-wizard-draft.ts';
import { WIZARD_QUICK_HINT, WizardModeBar, wizardModeAttr } from './wizard-mode-bar.tsx';

/** What the wizard does with a complete input; without it, it calculates. */
interface WizardAction {
  label: string;
  /** While it runs. */
  busy: string;
  /** Says that nothing is wrong any more. */
  ready: string;
  /** Above the fields when all stand on one page. */
  hint: string;
}

interface Props {
  definition: WizardDefinition;
  /**
   * Owned by the caller: the shell builds a whole new state for a change and sees it again on the
   * next render.
   */
  state: WizardState;
  onChange(state: WizardState): void;
  draft: WizardDraftKeeper;
  result: WizardResultModel;
  /** What the page itself shows of its result, above the steps of the calculation. */
  children?: ReactNode;
  /** Called only with an input that has no errors. */
  onCalculate(): void;
  /**
   * Locks the fields and the buttons of the form, and holds back the scroll to the result until it
   * turns false.
   */
  calculating: boolean;
  disabled?: boolean;
  action?: WizardAction;
}

/**
 * submitLabel compares with this very object, so a copy with the same texts would not get the
 * label for calculating again.
 */
const CALCULATE: WizardAction = {
  label: 'Hesapla',
  busy: 'Hesaplanıyor…',
  ready: 'Çelişki bulunmadı. Hesaplayabilirsiniz.',
  hint: WIZARD_QUICK_HINT,
};

/**
 * A data step says 'İleri' because submitting there only moves on; the action's own label appears
 * where submitting also runs it.
 */
function submitLabel(id: WizardStepId, quick: boolean, action: WizardAction): string {
  if (quick || id === 'kontrol') return action.label;
  if (id === 'sonuc') return action === CALCULATE ? 'Yeniden hesapla' : action.label;
  return 'İleri';
}

const stepIndex = (id: WizardStepId) => WIZARD_STEPS.findIndex((step) => step.id === id);

/** The nearest step in that direction in which there is something to see. */
function neighbourStep(definition: WizardDefinition, state: WizardState, direction: 1 | -1): number | null {
  // The loop needs no bound of its own: past either end the lookup gives no id and the result is
  // null. Going back from step 0 looks at index -1 and ends at once. A data step without visible
  // fields is passed over, while the check and result steps always count.
  for (let index = state.step + direction; ; index += direction) {
    const id = WIZARD_STEPS[index]?.id;
    if (!id) return null;
    if (!isDataStep(id) || visibleFields(definition, state, id).length) return index;
  }
}

/** The frame of every input wizard: one step after the other, or all on one page. */
export function WizardShell({
  definition,
  state,
  onChange,
  draft,
  result,
  onCalculate,
  calculating,
  disabled = false,
  action = CALCULATE,
  children,
}: Props) {
  const form = useRef<HTMLFormElement>(null);
  const focusField = useStepFocus(form, state.step);
  /** Steps that the user has tried to leave: their errors show. */
  const [attempted, setAttempted] = useState<ReadonlySet<WizardStepId>>(new Set());
  const { step, quick } = state;
  // A step number outside the list is treated as the result step.
  const id = WIZARD_STEPS[step]?.id ?? 'sonuc';
  // Until the user has decided about an older draft, nothing may be edited, so that new input
  // doesn't compete with it.
  const locked = disabled || calculating || draft.undecided;
  const back = neighbourStep(definition, state, -1);

  // On one page the result stands far below the button.
  const outcomeBox = useRef<HTMLDivElement>(null);
  // A ref and not state, since raising the flag must not cause a render. The effect has no
  // dependency list and looks again after each render, because the box appears only when
  // calculation steps have arrived. The flag is lowered before showing, so later renders don't
  // pull the view back.
  const awaited = useRef(false);
  useEffect(() => {
    if (!awaited.current || calculating || !outcomeBox.current) return;
    awaited.current = false;
    showResult(outcomeBox.current);
  });

  // Builds on the set of the current render, so a second call in the same event would drop the
  // steps of the first; pass them together.
  const attempt = (...steps: WizardStepId[]) => setAttempted(new Set([...attempted, ...steps]));
  // Use this instead of onChange inside the shell, or the draft keeper would not hear of the
  // change.
  const change = (next: WizardState) => {
    draft.noteChange();
    onChange(next);
  };
  // Marks the step being left, not the one being entered, so a freshly opened step doesn't greet
  // the user with errors.
  const go = (index: number) => {
    attempt(id);
    change(goToStep(state, index));
  };
  // Leads from a listed issue to its field. The field's step is marked as tried, so the error
  // shows on arrival. On one page the field is already there and the step stays as it is; an
  // unknown key does nothing.
  const jump = (key: string) => {
    const field = findField(definition, key);
    if (!field) return;
    attempt(field.step);
    focusField(key);
    if (!quick) change(goToStep(state, stepIndex(field.step)));
  };

  // A data step answers for its own fields alone, so errors further on don't block it. Before a
  // calculation the whole input is checked, which keeps the promise made at onCalculate.
  const faultyKeys = () =>
    quick || !isDataStep(id)
      ? validateAll(definition, state).map(({ key }) => key)
      : Object.keys(validateStep(definition, state, id));
  // From a data step this only moves on. From the check step it goes to the result step and
  // calculates in the same event; on the result step there is no next one, so it just calculates
  // again.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    const [faulty] = faultyKeys();
    if (faulty !== undefined) {
      // On one page all steps count as tried, since they were submitted together.
      attempt(...(quick ? WIZARD_STEPS.map((known) => known.id) : [id]));
      focusField(faulty);
      return;
    }
    const next = neighbourStep(definition, state, 1);
    if (!quick && next !== null) go(next);
    // Step by step, the result step takes the place of the fields, so there is nothing to scroll
    // to.
    awaited.current = quick;
    if (quick || !isDataStep(id)) onCalculate();
  };

  // The list stays away until a step has been tried, but then covers the whole input. Steps tried
  // before the switch to one page count too.
  const issues = quick && attempted.size ? validateAll(definition, state) : [];
  const refusal = !quick && isDataStep(id) && attempted.has(id) ? canAdvance(definition, state).reason : null;
  const wizard = { definition, state, onChange: change, disabled: locked };
  const outcome = (
    <>
      {children}
      <ResultView result={result} />
    </>
  );
  return (
    <div data-wizard={definition.key} data-wizard-mode={wizardModeAttr(quick)} className="grid gap-4">
      {draft.pending && (
        <ResumeOffer pending={draft.pending} onStartOver={() => draft.startOver().catch(notifyError)} />
      )}
      <WizardModeBar
        quick={quick}
        quickHint={action.hint}
        onQuickChange={(next) => change({ ...state, quick: next })}
        disabled={locked}
      />
      <div className="grid gap-6 lg:grid-cols-[17rem_minmax(0,1fr)]">
        <StepList
          steps={stepSummaries(definition, state)}
          current={quick ? null : step}
          disabled={draft.undecided}
          onSelect={go}
        />
        <form
          ref={form}
          tabIndex={-1}
          noValidate
          aria-label={definition.title}
          aria-busy={calculating}
          onSubmit={submit}
          className="grid min-w-0 content-start gap-4 outline-none"
        >
          {WIZARD_STEPS.map(
            (shown) =>
              isDataStep(shown.id) &&
              (quick || shown.id === id) && (
                <StepFields
                  key={shown.id}
                  step={shown.id}
                  title={shown.title}
                  attempted={attempted.has(shown.id)}
                  {...wizard}
                />
              ),
          )}
          {!quick && id === 'kontrol' && (
            <CheckStep definition={definition} state={state} ready={action.ready} onJump={jump} />
          )}
          {!quick && id === 'sonuc' && outcome}
          {issues.length > 0 && <Issues issues={issues} onJump={jump} />}
          <WizardFooter note={refusal} noteRole="alert">
            {back !== null && !quick && (
              <Button variant="outline" disabled={locked} onClick={() => go(back)}>
                Geri
              </Button>
            )}
            <Button type="submit" disabled={locked}>
              {calculating ? action.busy : submitLabel(id, quick, action)}
            </Button>
          </WizardFooter>
          {quick && result.calcSteps.length > 0 && (
            <div ref={outcomeBox} tabIndex={-1} className="grid scroll-mt-4 gap-4 outline-none">
              {outcome}
            </div>
          )}
        </form>
      </div>
    </div>
  );
}
