import { useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';

/** The ways on which entries get lost, each of which also takes away what those before it do. */
const WAYS_OUT = ['dosya', 'sirket', 'ekran', 'oturum'] as const;
export type WayOut = (typeof WAYS_OUT)[number];

interface OpenForm {
  /** What was typed to be saved and isn't yet, as a sentence; null while there is nothing. */
  readonly unsaved: string | null;
  /** The first way on which it gets lost. */
  readonly lostBy: WayOut;
  /** The screen's other addresses, such as its tabs, would lose it, too. */
  readonly withinScreen?: boolean;
  /** Takes away what was begun for the company or the file before. */
  close?(): void;
}

interface Question {
  text: string;
  answer(leaves: boolean): void;
}

const openForms = new Set<OpenForm>();
const listeners = new Set<() => void>();
let question: Question | null = null;

const tell = () => {
  for (const listener of listeners) listener();
};
const listen = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

const formsLostBy = (way: WayOut, withinScreen: boolean): OpenForm[] =>
  [...openForms].filter(
    (form) => WAYS_OUT.indexOf(form.lostBy) <= WAYS_OUT.indexOf(way) && (!withinScreen || form.withinScreen),
  );

/** What the user would lose on that way. */
export function unsavedOn(way: WayOut, withinScreen = false): string | null {
  const texts = new Set(formsLostBy(way, withinScreen).flatMap(({ unsaved }) => unsaved ?? []));
  return [...texts].join(' ') || null;
}

export const useUnsavedOn = (way: WayOut): string | null =>
  useSyncExternalStore(listen, () => unsavedOn(way));

/** What is being asked; `LeaveQuestion` draws it. */
export const useQuestion = (): Question | null => useSyncExternalStore(listen, () => question);

/**
 * Whether the user gives up what he typed. Only the latest question is answered: who steps back twice while he is asked
 * has left by two ways, and one answer must not bring him back by both.
 */
function givesUp(unsaved: string): Promise<boolean> {
  return new Promise((resolve) => {
    question = {
      text: unsaved,
      answer(leaves) {
        question = null;
        tell();
        resolve(leaves);
      },
    };
    tell();
  });
}

/** The answer that every way out awaits. */
export async function mayLeave(way: WayOut, withinScreen = false): Promise<boolean> {
  const unsaved = unsavedOn(way, withinScreen);
  if (unsaved && !(await givesUp(unsaved))) return false;
  // What was begun for one company must not end in another's books; whoever goes on is asked no second time.
  if (way === 'dosya' || way === 'sirket')
    flushSync(() => {
      for (const { close } of formsLostBy(way, withinScreen)) close?.();
    });
  return true;
}

/** From now on every way out asks about the form, until the given function is called. */
export function registerForm(form: OpenForm): () => void {
  openForms.add(form);
  tell();
  return () => {
    openForms.delete(form);
    tell();
  };
}

/** The same for as long as the form is open. */
export function useOpenForm(
  open: boolean,
  { unsaved, lostBy, withinScreen = false, close }: Omit<OpenForm, 'close'> & { close?: () => void },
): void {
  const onClose = useEffectEvent(() => close?.());
  useEffect(() => {
    if (open) return registerForm({ unsaved, lostBy, withinScreen, close: () => onClose() });
  }, [open, unsaved, lostBy, withinScreen]);
}

interface FormOverScreen {
  open: boolean;
  onOpenChange(open: boolean): void;
  /** Something was typed that closing would lose. */
  dirty: boolean;
  /** While it is being saved, nobody is asked. */
  submitting?: boolean;
  unsaved?: string;
  lostBy?: WayOut;
}

/** For a form that stands over the screen: its `onOpenChange`, which asks before typed entries are lost. */
export function useFormOverScreen({
  open,
  onOpenChange,
  dirty,
  submitting = false,
  unsaved = 'Formda kaydedilmemiş değişiklikler var. Ayrılırsanız kaybolurlar.',
  lostBy = 'sirket',
}: FormOverScreen): (open: boolean) => void {
  const close = () => onOpenChange(false);
  useOpenForm(open && !submitting, { unsaved: dirty ? unsaved : null, lostBy, close });
  return (next) => {
    if (next || !dirty || submitting) onOpenChange(next);
    else void givesUp(unsaved).then((leaves) => leaves && close());
  };
}
