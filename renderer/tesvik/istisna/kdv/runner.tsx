/*
 * Runs one KDV wizard from input to saved record. The wizard state and the purchase (certificate
 * and machines) are held here side by side, and the draft keeps both. Calculating validates the
 * state, sends it to the main process and hands the answer to useResultOf; the result then feeds
 * the shell, the detail view and the save card. The save card builds its input through the same
 * `request` function as the calculation, so both obey the same validation. Changes that bypass the
 * shell's own onChange have to tell the draft themselves through noteChange.
 */
import { useMutation } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { emptyWizardState, setFieldValue, type WizardState } from '#kit/wizard/engine/state.ts';
import { validateAll } from '#kit/wizard/engine/validation.ts';
import { useResultOf } from '#kit/wizard/use-result-of.ts';
import { useWizardDraft } from '#kit/wizard/use-wizard-draft.ts';
import { WizardShell } from '#kit/wizard/wizard-shell.tsx';
import { call } from '#renderer/app/api/call.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { KdvRun } from '#shared/contracts/tesvik/istisna/kdv.ts';
import { watchedExemptions } from '#shared/tesvik/istisna/kdv/exempt-machines.ts';
import type { KdvWizardInput } from '#shared/tesvik/istisna/kdv/input.ts';
import type { KdvResultDto } from '#shared/tesvik/istisna/kdv/result.ts';
import { CERTIFICATE_WIZARDS, type KdvWizard } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { BoughtBefore } from './bought-before.tsx';
import { KDV_SIHIRBAZ_ORNEKLERI } from './examples.ts';
import { buildKdvSihirbazi } from './fields.ts';
import { rowsOfCertificate } from './machine-rows.tsx';
import { type Purchase, purchaseOf, storedPurchase } from './purchase.ts';
import { kdvRequestOf, reopened, withCertificate } from './request.ts';
import { ResultDetail } from './result-detail.tsx';
import { resultModelOf } from './result-model.ts';
import { SaveCard } from './save-card.tsx';

const EXAMPLE = { kind: 'ornek', label: 'Kitapçık örneği (gerçek veri değildir)' };

interface Props {
  wizard: KdvWizard;
  companyId: string;
  /** A saved run, to be corrected and saved anew. */
  opened: KdvRun | null;
  /** Chooses among the wizards. */
  choice: ReactNode;
}

/** One wizard with its result and the way to keep it. Draw it with a `key` of its own for every wizard. */
export function KdvRunner({ wizard, companyId, opened, choice }: Props) {
  const { user } = useAuth();
  // The initializer runs on the first mount only, so a later change of `wizard` or `opened` would
  // leave the old definition in place. This is why each wizard needs its own `key`.
  const [definition] = useState(() => buildKdvSihirbazi(wizard, opened?.id));
  // A function rather than a value, because startOver needs the same starting state again. An
  // opened run with input is laid over the empty state; without input the empty state stands.
  const initialState = (): WizardState => {
    const empty = emptyWizardState(definition, opened !== null);
    return opened?.input ? reopened(definition, empty, opened.input) : empty;
  };
  const [state, setState] = useState(initialState);
  // The default turns an undefined result into null. The tests below compare with null, so `result
  // !== null` would otherwise let undefined through to watchedExemptions.
  const [result = null, keepResult] = useResultOf<KdvResultDto>(state);
  const [purchase, setPurchase] = useState(() => purchaseOf(opened));
  const { certificateId, machines } = purchase;
  const { data: context } = useApiQuery('istisna.baglam', { companyId });
  // Undefined while the context is still loading and when no certificate is chosen; BoughtBefore
  // is not drawn in either case.
  const chosen = context?.certificates.find(({ id }) => id === certificateId);
  const evaluate = useMutation({
    mutationFn: (input: KdvWizardInput) => call('istisna.kdvDegerlendir', { companyId, input }),
    onError: notifyError,
  });

  const shell = { definition, state, onChange: setState };
  // The purchase is no part of the wizard state, so it travels beside it in the draft. Stored data
  // that storedPurchase does not accept falls back to the purchase of the opened run.
  const beside = {
    value: purchase,
    restore: (stored: unknown) => setPurchase(storedPurchase(stored) ?? purchaseOf(opened)),
  };
  const kept = useWizardDraft({ ...shell, beside }, { companyId, periodId: null, userId: user?.id ?? '' });
  const draft = {
    ...kept,
    // The kept draft goes first and is awaited: if that fails, neither the purchase nor the state
    // is reset here. For an opened run the state is then set once more, so that a correction
    // starts over from the saved input and not from a blank form.
    async startOver() {
      await kept.startOver();
      setPurchase(purchaseOf(opened));
      if (opened) setState(initialState());
    },
  };
  // Merges into the purchase of the current render, so a second call in the same event would undo
  // the first. Fields that change together must be passed in one call, as pickCertificate does
  // with the certificate and its machines.
  const changePurchase = (next: Partial<Purchase>) => {
    draft.noteChange();
    setPurchase({ ...purchase, ...next });
  };

  // Null when validation reports at least one error. The input is built from the state at the
  // moment of the call, not remembered from the last calculation.
  const request = () =>
    validateAll(definition, state).length ? null : kdvRequestOf(wizard, definition, state);
  // Does nothing while the input is invalid. React Query runs a callback given to `mutate` only
  // while the component is mounted, so an answer that arrives after leaving the wizard is not
  // kept.
  const calculate = () => {
    const input = request();
    if (input) evaluate.mutate(input, { onSuccess: keepResult });
  };
  // Threads one state through all the values and sets it once. A separate setState for each field
  // would start from the same `state` every time, and only the last field would survive. Each
  // value carries its source along.
  const prefill = (
    values: Readonly<Record<string, string>>,
    source: { kind: string; label: string; ref?: string },
  ) => {
    draft.noteChange();
    setState(
      Object.entries(values).reduce(
        (last, [key, value]) => setFieldValue(definition, last, key, value, { source }),
        state,
      ),
    );
  };

  // Only in 'd13' does the certificate also decide the machines and reach into the wizard state;
  // elsewhere just its id is kept. Choosing "Bağlı değil" finds no certificate: a new run then
  // loses its machine rows, while an opened one keeps those it has.
  const pickCertificate = (id: string) => {
    if (wizard !== 'd13') return changePurchase({ certificateId: id });
    const certificate = context?.certificates.find((known) => known.id === id);
    // A corrected result keeps its machines with what became of them.
    const listed = certificate ? rowsOfCertificate(certificate) : opened ? machines : [];
    changePurchase({ certificateId: id, machines: listed });
    // Also called with undefined when the choice was cleared, so the state follows the certificate
    // in both directions. The draft was already told of the change by changePurchase.
    setState(withCertificate(definition, state, certificate));
  };

  return (
    <div data-kdv-sihirbaz={wizard} className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-start gap-3">
        {choice}
        {CERTIFICATE_WIZARDS.includes(wizard) && (
          <SelectField
            className="w-64"
            label="Yatırım teşvik belgesi"
            value={certificateId}
            onChange={pickCertificate}
            emptyLabel="Bağlı değil"
            disabled={draft.undecided}
            options={(context?.certificates ?? []).map(({ id, certificateNo, subject, status, ended }) => ({
              value: id,
              label: [certificateNo, subject, ended ?? (status === 'iptal' && 'iptal')]
                .filter(Boolean)
                .join(' · '),
            }))}
          />
        )}
        <Button
          variant="outline"
          className="mt-6"
          data-kdv-ornek=""
          disabled={draft.undecided}
          onClick={() => prefill(KDV_SIHIRBAZ_ORNEKLERI[wizard], EXAMPLE)}
        >
          Örnekle doldur
        </Button>
      </div>
      {wizard === 'd13' && chosen && (
        <BoughtBefore
          companyId={companyId}
          certificate={chosen}
          state={state}
          rows={machines}
          openedId={opened?.id}
        />
      )}
      <WizardShell
        {...shell}
        draft={draft}
        result={resultModelOf(definition, state, result)}
        onCalculate={calculate}
        calculating={evaluate.isPending}
      />
      {result && (
        <div data-kdv-sonuc={wizard}>
          <ResultDetail result={result} />
        </div>
      )}
      {/* Stays while the input changes, so that what was typed into it does too. */}
      <div hidden={!result} className="grid grid-cols-1 gap-4">
        <SaveCard
          wizard={wizard}
          companyId={companyId}
          projects={context?.projects ?? []}
          certificateId={certificateId}
          watched={result !== null && watchedExemptions(result).length > 0}
          machines={machines}
          onMachinesChange={(rows) => changePurchase({ machines: rows })}
          request={request}
          opened={opened}
          onSaved={() => void draft.settle().catch(notifyError)}
        />
      </div>
    </div>
  );
}
