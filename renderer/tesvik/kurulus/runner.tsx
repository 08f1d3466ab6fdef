/*
 * Runs the question wizard for one kind of process and starts that process on the server. Answers
 * live in local state, which the shell edits through onChange and the draft hook shares through
 * the same wizard object. The shell's calculate action is wired to run, which sends the answers,
 * clears the draft and reports the new id to the caller.
 */
import { useState } from 'react';
import { Notice } from '#kit/form/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useAuth } from '#kit/session/auth.ts';
import { usePermission } from '#kit/session/permission.ts';
import type { WizardDefinition } from '#kit/wizard/engine/definition.ts';
import { resultInputRows, type WizardResultModel } from '#kit/wizard/engine/result.ts';
import { emptyWizardState, valuesOf } from '#kit/wizard/engine/state.ts';
import { useWizardDraft } from '#kit/wizard/use-wizard-draft.ts';
import { WizardShell } from '#kit/wizard/wizard-shell.tsx';
import { crossChecks } from '#shared/tesvik/kurulus/cross-checks.ts';
import { KURULUS_FIELDS } from '#shared/tesvik/kurulus/fields.ts';
import { KURULUS_KIND_LABELS, type KurulusKind } from '#shared/tesvik/kurulus/vocabulary.ts';
import { useApiMutation } from '../../app/api/hooks.ts';
import { useTesvikScope } from '../kit/scope.ts';

const ACTION = {
  label: 'Süreci başlat',
  busy: 'Başlatılıyor…',
  ready: 'Çelişki bulunmadı. Süreci başlatabilirsiniz.',
  hint: 'Bütün sorular tek sayfada. Yanıtlayıp en alttan süreci başlatın.',
};

/**
 * Binds the kind into the imported crossChecks, since the wizard passes values alone. The property
 * of the same name doesn't shadow the import, so this is no recursion.
 */
const definitionOf = (kind: KurulusKind): WizardDefinition => ({
  key: `kurulus.${kind}`,
  title: KURULUS_KIND_LABELS[kind],
  fields: KURULUS_FIELDS[kind],
  crossChecks: (values) => crossChecks(kind, values),
});

interface Props {
  kind: KurulusKind;
  onStarted(id: string): void;
}

/** The wizard of one kind; draw it with a `key` for each kind and company. */
export function KurulusRunner({ kind, onStarted }: Props) {
  const { user } = useAuth();
  const { companyId, companyReason } = useTesvikScope();
  const { reasonFor } = usePermission();
  const start = useApiMutation('kurulus.baslat');
  // Built once per mount, so the definition keeps its identity while answers change. A new kind in
  // the props doesn't rebuild it; that is why the caller must change the key.
  const [definition] = useState(() => definitionOf(kind));
  const [state, setState] = useState(() => emptyWizardState(definition, true));
  const wizard = { definition, state, onChange: setState };
  const draft = useWizardDraft(wizard, {
    companyId: companyId ?? null,
    periodId: null,
    userId: user?.id ?? '',
  });
  // The company reason wins; the permission is asked only when that is null or undefined. Null
  // means nothing stands in the way and enables the shell.
  const refusal = companyReason ?? reasonFor('create', 'tesvik');

  async function run() {
    if (!companyId) return;
    try {
      const { id } = await start.mutateAsync({ companyId, kind, answers: valuesOf(state) });
      notifySuccess('Süreç başlatıldı; kontrol listesi açıldı.');
      // Comes after the server has accepted the start. A failed start jumps to the catch, and the
      // answers stay for another try.
      await draft.startOver();
      onStarted(id);
    } catch (error) {
      notifyError(error);
    }
  }

  // The shell wants a result, but this wizard calculates none. Only the inputs follow the state;
  // the rest is fixed.
  const result: WizardResultModel = {
    status: 'hesaplanamadi',
    headline: 'Süreç henüz başlatılmadı.',
    inputs: resultInputRows(definition, state),
    calcSteps: [],
    basis: [],
    missing: [],
    nextActions: [],
  };
  return (
    <div className="grid gap-4">
      {refusal && <Notice tone="warning">{refusal}</Notice>}
      <WizardShell
        {...wizard}
        draft={draft}
        result={result}
        action={ACTION}
        onCalculate={run}
        calculating={start.isPending}
        disabled={refusal !== null}
      />
    </div>
  );
}
