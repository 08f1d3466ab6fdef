/*
 * Runs a small two-field wizard through the real draft hook and a test core, so that focus, step
 * changes and draft keeping are checked together. The single test mounts the wizard four times
 * against the same core, and what one mount leaves saved is what the next one finds. The order of
 * the mounts therefore matters: the last one resumes the draft that the third left behind.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { testCore } from '#main/testing/test-core.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { renderInKit } from '../testing/kit-frame.tsx';
import type { WizardDefinition, WizardFieldDefinition } from './engine/definition.ts';
import { buildResultModel, type CalcStep } from './engine/result.ts';
import { emptyWizardState, valuesOf } from './engine/state.ts';
import { useWizardDraft } from './use-wizard-draft.ts';
import { WizardShell } from './wizard-shell.tsx';

const common = { required: true, allowUnknown: false, source: '', whereToFind: '', whatToEnter: '' };
const FIELDS: readonly WizardFieldDefinition[] = [
  { ...common, key: 'ad', label: 'Ad', kind: 'text', step: 'kapsam' },
  { ...common, key: 'bedel', label: 'Bedel', kind: 'money', step: 'veri' },
];
const DEFINITION: WizardDefinition = { key: 'deneme', title: 'Deneme', fields: FIELDS };

/**
 * Holds the state as a page would. The calculation puts one step into calcSteps, and on one page
 * the shell draws its result box only once there is such a step.
 */
function Wizard() {
  const [state, onChange] = useState(() => emptyWizardState(DEFINITION, false));
  const [calcSteps, setCalcSteps] = useState<readonly CalcStep[]>([]);
  const wizard = { definition: DEFINITION, state, onChange };
  const draft = useWizardDraft(wizard, { companyId: null, periodId: null, userId: 'sahip' });
  return (
    <WizardShell
      {...wizard}
      draft={draft}
      result={buildResultModel({ ...wizard, calcSteps, basis: [] })}
      onCalculate={() => setCalcSteps([{ label: 'Bedel', valueText: valuesOf(state).bedel ?? null }])}
      calculating={false}
    />
  );
}

const user = userEvent.setup();
const press = (name: string) => user.click(screen.getByRole('button', { name }));
const inputOf = (label: string) =>
  screen.getByRole<HTMLInputElement>('textbox', { name: `${label} (zorunlu)` });
/**
 * Climbs from the focused element to the wrapper with the field's key; outside a field it gives
 * undefined, so a lost focus fails the comparison.
 */
const focused = () =>
  document.activeElement?.closest('[data-wizard-field]')?.getAttribute('data-wizard-field');

test('the focus goes along with the steps, and what was left half-way is offered again', async () => {
  const core = await testCore();
  await core.signedIn('sahip');
  connectPage((...call) => core.router.dispatch(...call));

  const untouched = renderInKit(<Wizard />);
  // The inputs are locked while the draft is undecided, so an enabled one shows that the lookup
  // has ended.
  await waitFor(() => expect(inputOf('Ad').disabled).toBe(false));
  await press('Tek sayfa kipine geç');
  untouched.unmount();

  const takenBack = renderInKit(<Wizard />);
  await waitFor(() => expect(inputOf('Ad').disabled).toBe(false));
  await user.type(inputOf('Ad'), 'Ad');
  const place = { wizardKey: DEFINITION.key, companyId: null, periodKey: null };
  const kept = () => core.request('veriAkisi.taslakBul', place);
  // The draft must exist before the text is cleared, or its absence further down would prove
  // nothing.
  await waitFor(async () => expect(await kept()).not.toBeNull());
  await user.clear(inputOf('Ad'));
  takenBack.unmount();
  await waitFor(async () => expect(await kept()).toBeNull());

  // Where nothing was typed, nothing is offered again.
  const page = renderInKit(<Wizard />);
  await waitFor(() => expect(inputOf('Ad').disabled).toBe(false));
  // The required field is still empty, so the step stays and the focus lands in the field, where
  // the keyboard then types.
  await press('İleri');
  expect(focused()).toBe('ad');
  await user.keyboard('Ada');
  await press('İleri');
  expect(focused()).toBe('bedel');
  await user.keyboard('-5');
  // The step list leads on without validating, so -5 reaches the check step, which offers the way
  // back to its field.
  await press('4. Kontrol');
  await press('Alana git');
  expect(focused()).toBe('bedel');
  page.unmount();

  renderInKit(<Wizard />);
  await user.click(await screen.findByRole('button', { name: 'Kaldığım yerden devam et' }));
  const price = inputOf('Bedel');
  expect(price.value).toBe('-5');
  await user.clear(price);
  await user.type(price, '7');
  await press('İleri');
  await press('Hesapla');
  await screen.findByText(/^Tüm zorunlu bilgiler girildi/);

  // On one page the result stands below everything else.
  await press('Tek sayfa kipine geç');
  // The focus must move to the result box itself, whose text holds the heading of the calculation
  // steps.
  await press('Hesapla');
  expect(document.activeElement?.textContent).toContain('Hesap adımları');
});
