import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { call } from '#renderer/app/api/call.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { isChanged } from '../form/kept-entries.ts';
import { notifyError } from '../messages/toasts.ts';
import type { WizardDefinition } from './engine/definition.ts';
import { type DraftContext, parseDraft, WIZARD_DRAFT_FORMAT, type WizardDraft } from './engine/draft.ts';
import { emptyWizardState, type WizardState } from './engine/state.ts';

const KEEP_AFTER_MS = 2_000;

/** The wizard closes with the session; nobody is there to tell. */
const isSignedOut = (error: unknown) => error instanceof ZvError && error.code === 'OTURUM_YOK';

/** What the user left half-way, until he decides what becomes of it. */
export interface PendingDraft {
  savedAt: string;
  /** What of it can't be taken over. */
  problem: string | null;
  /** null when none of it can. */
  resume: (() => void) | null;
}

export interface WizardDraftKeeper {
  /** The saved draft is still being looked up. */
  loading: boolean;
  pending: PendingDraft | null;
  /** One of the two: until then nothing may be filled in or saved, for it would replace the saved draft. */
  undecided: boolean;
  /** Drops the saved draft and empties the wizard. */
  startOver(): Promise<void>;
  /** The input is stored as a record now and stays on screen: what was kept of it isn't offered again. */
  settle(): Promise<void>;
  /** Call it before changing the state outside the frame, as when an example is loaded. */
  noteChange(): void;
}

interface Wizard {
  definition: WizardDefinition;
  state: WizardState;
  onChange(state: WizardState): void;
  /** What the page asks beside the fields. */
  beside?: { value: unknown; restore(stored: unknown): void };
}

/**
 * Keeps the input of a wizard for the user, company and period, and offers it again. Only what the user has
 * changed is kept. Draw the wizard with a `key` of its own for every context.
 */
export function useWizardDraft(
  { definition, state, onChange, beside }: Wizard,
  context: DraftContext,
): WizardDraftKeeper {
  const place = { wizardKey: definition.key, companyId: context.companyId, periodKey: context.periodId };
  // Asked once: a later answer would be the draft of the input at hand.
  const saved = useApiQuery('veriAkisi.taslakBul', place, { staleTime: 'static', gcTime: 0 });
  const [decided, setDecided] = useState(false);
  const changed = useRef(false);
  const failed = useRef(false);
  /** The draft in the store is of the input at hand. */
  const own = useRef(false);
  const lastSave = useRef<Promise<unknown>>(Promise.resolve());
  const entries = [state.fields, beside?.value];
  /** The entries as they were before anything was typed, or when they were last stored as a record. */
  const settled = useRef(entries);
  const undecided = saved.isPending || (Boolean(saved.data) && !decided);

  async function drop() {
    changed.current = false;
    own.current = false;
    await lastSave.current;
    const open = await call('veriAkisi.taslakBul', place);
    if (open) await call('veriAkisi.taslakKapat', { id: open.id });
  }

  /** Of several failures in a row only the first is told. */
  const told = (step: Promise<unknown>) =>
    step.then(
      () => {
        failed.current = false;
      },
      (error) => {
        if (!failed.current && !isSignedOut(error)) notifyError(error);
        failed.current = true;
      },
    );

  const keep = useEffectEvent(() => {
    if (!changed.current || undecided) return;
    changed.current = false;
    // Another step or mode alone is nothing to come back to, nor are entries that were all taken back.
    if (!isChanged(entries, settled.current)) {
      if (own.current) lastSave.current = told(drop());
      return;
    }
    own.current = true;
    const draft: WizardDraft = {
      format: WIZARD_DRAFT_FORMAT,
      wizardKey: definition.key,
      context,
      savedAt: new Date().toISOString(),
      state,
      beside: beside?.value,
    };
    const payload = { ...place, step: state.step, payloadJson: JSON.stringify(draft) };
    lastSave.current = told(call('veriAkisi.taslakSakla', payload));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of the state starts the wait anew
  useEffect(() => {
    const timer = setTimeout(() => keep(), KEEP_AFTER_MS);
    return () => clearTimeout(timer);
  }, [state, beside?.value]);
  useEffect(() => {
    const leave = () => keep();
    window.addEventListener('pagehide', leave);
    return () => {
      window.removeEventListener('pagehide', leave);
      leave();
    };
  }, []);

  const { data } = saved;
  const { companyId, periodId, userId } = context;
  const parsed = useMemo(
    () => (data ? parseDraft(definition, data.payloadJson, { companyId, periodId, userId }) : null),
    [data, definition, companyId, periodId, userId],
  );
  const offer = (): PendingDraft | null => {
    if (decided || !data || !parsed) return null;
    const savedAt = data.updatedAt;
    if (!parsed.ok) return { savedAt, problem: parsed.reason, resume: null };
    const { dropped, draft } = parsed;
    const problem = dropped.length ? `Sihirbaz yenilendi; ${dropped.length} alan taslaktan alınamadı.` : null;
    const resume = () => {
      own.current = true;
      setDecided(true);
      onChange(draft.state);
      beside?.restore(draft.beside);
    };
    return { savedAt, problem, resume };
  };

  return {
    loading: saved.isPending,
    pending: offer(),
    undecided,
    async settle() {
      changed.current = false;
      settled.current = entries;
      if (own.current) await drop();
    },
    async startOver() {
      await drop();
      setDecided(true);
      onChange(emptyWizardState(definition, state.quick));
    },
    noteChange() {
      changed.current = true;
    },
  };
}
