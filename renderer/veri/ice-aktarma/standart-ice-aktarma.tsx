/*
 * Puts the import state and the step components together into one wizard. The state is created
 * here, above the steps, so it outlives each of them as the user moves. `go` guards and performs
 * each move, `contents` renders the open step, and `nextReason` says what still holds the user
 * there.
 */
import { type ReactNode, useState } from 'react';
import { ImportWizard } from '#kit/steps/import-wizard.tsx';
import { SummaryList } from '#kit/steps/summary-list.tsx';
import { formatInteger } from '#shared/text/display.ts';
import { ApplyStep, HistoryStep, RowsStep, TotalStep } from './check-steps.tsx';
import { FileStep, MappingStep, TargetStep } from './source-steps.tsx';
import { type Import, type ImportTarget, useImport } from './use-import.ts';

/**
 * `contents` below goes by position and `nextReason` by name: a step that is added or moved here
 * must be moved there too.
 */
const STEPS = ['Dosya', 'Şirket', 'Eşleme', 'Satırlar', 'Geçmiş', 'Toplam', 'Uygula'] as const;
const ROWS_STEP = STEPS.indexOf('Satırlar');

/** Brings a table from a CSV file into the program; what its rows become is the caller's affair. */
export function StandartIceAktarma(target: ImportTarget) {
  const state = useImport(target);
  const [step, setStep] = useState(0);
  const { companyLabel, periodLabel } = target;

  const go = (next: number) => {
    // Written rows can't be taken back by going back: only their record is open.
    if (state.unrecorded || state.summary) return;
    // Asks on the way forward into the rows step, not when coming back from the history. Changing
    // the mapping means going back past this step, so the new reading is checked on return. The
    // call isn't awaited: the step opens at once and `nextReason` holds it until the answer is in.
    if (next === ROWS_STEP && next > step) void state.checkHistory();
    setStep(next);
  };
  // Functions, so that just the open step's element is made.
  const contents: readonly (() => ReactNode)[] = [
    () => <FileStep state={state} />,
    () => <TargetStep state={state} companyLabel={companyLabel} periodLabel={periodLabel} />,
    () => <MappingStep state={state} />,
    () => <RowsStep state={state} />,
    () => <HistoryStep state={state} />,
    () => <TotalStep state={state} />,
    () => <ApplyStep state={state} />,
  ];
  return (
    <ImportWizard
      steps={STEPS}
      step={step}
      onStepChange={go}
      nextDisabledReason={nextReason(step, state)}
      applying={state.applying}
      applyLabel={state.unrecorded ? 'Özeti yeniden kaydet' : undefined}
      onApply={() => void state.apply()}
      summary={
        <SummaryList
          items={{
            Şirket: companyLabel,
            Dönem: periodLabel,
            Dosya: state.file?.fileName,
            'Uygulanacak satır': state.parsed && formatInteger(state.acceptedRows.length),
          }}
        />
      }
    >
      {contents[step]?.()}
    </ImportWizard>
  );
}

/** Why the user can't go on from the step. */
function nextReason(step: number, state: Import): string | null {
  if (state.summary) return 'İşlem uygulandı. Yeni bir içe aktarma için sayfayı yeniden açın.';
  switch (STEPS[step]) {
    case 'Dosya':
      return state.file ? null : 'Önce bir dosya seçin.';
    case 'Şirket':
      if (!state.companyId) return 'Üst çubuktan bir şirket seçin; içe aktarma şirket bazındadır.';
      // Small letters pass as well: `try` is accepted here and becomes `TRY` when the run is
      // prepared.
      return /^[A-Z]{3}$/i.test(state.currency) ? null : 'Para birimini üç harfli kodla yazın (örneğin TRY).';
    case 'Eşleme':
      return state.mappingIssues[0]?.message ?? null;
    case 'Satırlar':
      // Null also after a failed check; going one step back and forward again repeats it.
      return state.history ? null : 'Daha önce aktarılmış satırlar denetleniyor…';
    case 'Geçmiş':
      return state.history?.fileMessage ?? null;
    case 'Uygula':
      // Once the rows are written, the decision no longer counts: saving the record must stay
      // possible.
      return state.unrecorded ? null : state.decision.reason;
    default:
      // Reached by the total step, which may be left with an open difference; the decision at the
      // last step judges it.
      return null;
  }
}
