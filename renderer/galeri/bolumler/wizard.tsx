/*
 * Runs the wizard kit on a small machine purchase example. DEFINITION lists the fields, filled()
 * prepares a state with two answers, and WizardSample keeps that state and passes it to the draft
 * hook, the result model and the shell. Data goes in a circle: the shell reports a changed state
 * through onChange, and the next render builds the result from it. Calculated figures join the
 * result only after onCalculate has run. WizardSection is shown apart from this, once open and
 * once locked.
 */
import { useState } from 'react';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { useAuth } from '#kit/session/auth.ts';
import type { WizardDefinition, WizardFieldDefinition } from '#kit/wizard/engine/definition.ts';
import { buildResultModel, type CalcStep } from '#kit/wizard/engine/result.ts';
import { emptyWizardState, setFieldValue, valuesOf, type WizardState } from '#kit/wizard/engine/state.ts';
import { useResultOf } from '#kit/wizard/use-result-of.ts';
import { useWizardDraft } from '#kit/wizard/use-wizard-draft.ts';
import { WizardSection } from '#kit/wizard/wizard-section.tsx';
import { WizardShell } from '#kit/wizard/wizard-shell.tsx';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { parseMoneyInput } from '#shared/text/money-input.ts';
import { Demo } from '../demo.tsx';

/**
 * Fills in the texts and flags that the sample fields have in common. The given values are spread
 * last and so win over the defaults: 'bedel' turns allowUnknown on, while 'adet' keeps both flags
 * off.
 */
const field = (
  given: Pick<WizardFieldDefinition, 'key' | 'label' | 'kind' | 'step'> & Partial<WizardFieldDefinition>,
): WizardFieldDefinition => ({
  required: false,
  allowUnknown: false,
  source: 'Fatura / sözleşme / kayıtlar',
  whereToFind: 'Satıcının düzenlediği e-faturada yazar.',
  whatToEnter: 'Faturadaki değeri olduğu gibi yazın.',
  ...given,
});

/**
 * Three fields belong to the step 'kapsam' and four to 'veri'. The rules between fields refer to
 * keys as plain text: 'belgeNo' is tied to 'belge' having the value 'evet', and 'oran' depends on
 * 'tur'. Renaming a key means changing these references, and also filled() and calculate().
 */
const DEFINITION: WizardDefinition = {
  key: 'galeri.makine',
  title: 'Makine alımı örneği',
  fields: [
    field({
      key: 'belge',
      label: 'Yatırım teşvik belgesi var mı?',
      kind: 'boolean',
      step: 'kapsam',
      required: true,
    }),
    field({
      key: 'tur',
      label: 'Makinenin türü',
      kind: 'choice',
      step: 'kapsam',
      required: true,
      choices: [
        { value: 'yeni', label: 'Yeni makine' },
        { value: 'kullanilmis', label: 'Kullanılmış makine' },
      ],
    }),
    field({
      key: 'belgeNo',
      label: 'Belge numarası',
      kind: 'text',
      step: 'kapsam',
      visibleWhen: { field: 'belge', equals: 'evet' },
      required: true,
    }),
    field({
      key: 'bedel',
      label: 'Makine bedeli',
      kind: 'money',
      step: 'veri',
      unit: 'TL (KDV hariç)',
      required: true,
      allowUnknown: true,
      example: '1.250.000,00',
    }),
    field({ key: 'oran', label: 'KDV oranı', kind: 'percent', step: 'veri', dependsOn: ['tur'] }),
    field({ key: 'tarih', label: 'Fatura tarihi', kind: 'date', step: 'veri', required: true }),
    field({ key: 'adet', label: 'Adet', kind: 'integer', step: 'veri', unit: 'adet' }),
  ],
};
/**
 * One shared empty list, so that the fallback in WizardSample is the same object on each render
 * and not a fresh array.
 */
const NOTHING_CALCULATED: readonly CalcStep[] = [];

/**
 * Each call takes the state returned by the one before. Passing empty instead of priced to the
 * second call would leave the price out of the result. The required fields 'belge', 'tur' and
 * 'tarih' are not set here, so the sample opens partly answered.
 */
function filled(): WizardState {
  const source = { kind: 'kayit', label: 'Fatura 2025-118' };
  const empty = emptyWizardState(DEFINITION, false);
  const priced = setFieldValue(DEFINITION, empty, 'bedel', '1.250.000,00', { source });
  return setFieldValue(DEFINITION, priced, 'oran', '20', { source });
}

export function WizardSamples() {
  return (
    <>
      <Demo title="WizardShell">
        <WizardSample />
      </Demo>
      <Demo title="WizardSection">
        <WizardSection id="dosya" title="Dosya">
          <TextField label="Dosya adı" value="mizan-2025.xlsx" onChange={() => {}} />
        </WizardSection>
        <WizardSection id="esleme" title="Eşleme" lockedReason="Önce dosyayı doğrulayın.">
          <TextField label="Hesap kodu sütunu" value="A" onChange={() => {}} />
        </WizardSection>
      </Demo>
    </>
  );
}

function WizardSample() {
  const { user } = useAuth();
  // The function itself is passed, not its result, so React calls it for the first render only.
  const [state, setState] = useState(filled);
  const [calcSteps = NOTHING_CALCULATED, setCalcSteps] = useResultOf<typeof NOTHING_CALCULATED>(state);
  const wizard = { definition: DEFINITION, state, onChange: setState };
  const draft = useWizardDraft(wizard, { companyId: null, periodId: null, userId: user?.id ?? '' });
  const calculate = () => {
    // The answer may be absent, and the parser needs text. A null price means no usable amount:
    // both lines then carry a null valueText, with missingReason saying what is awaited.
    const price = parseMoneyInput(valuesOf(state).bedel ?? '');
    setCalcSteps([
      {
        label: 'Makine bedeli',
        valueText: price === null ? null : formatMoneyMinor(price),
        missingReason: 'Bedel bekleniyor.',
      },
      {
        label: 'Hesaplanan KDV',
        valueText: price === null ? null : formatMoneyMinor(price / 5n),
        missingReason: 'Bedel bekleniyor.',
        formula: 'Makine bedeli × KDV oranı',
      },
    ]);
  };
  // Rebuilt on each render from the current state, so it exists before anything is calculated,
  // then with the empty list of steps.
  const result = buildResultModel({
    definition: DEFINITION,
    state,
    calcSteps,
    basis: ['KDV_GENEL_ORAN: %20, 10.07.2023 gününden beri geçerli, onaylı'],
    nextActions: [{ label: 'Beyan satırı', detail: 'İstisnayı 1 No.lu KDV beyannamesinde gösterin.' }],
  });
  return (
    <WizardShell {...wizard} draft={draft} result={result} onCalculate={calculate} calculating={false} />
  );
}
