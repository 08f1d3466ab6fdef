import { type RefObject, useEffect, useRef } from 'react';

export function showResult(element: HTMLElement | null): void {
  element?.focus({ preventScroll: true });
  element?.scrollIntoView({ block: 'start' });
}

/** For the element that holds a result (`tabIndex={-1}`): each new one comes into view and takes the focus. */
export function useResultInView<Holder extends HTMLElement>(result: unknown): RefObject<Holder | null> {
  const holder = useRef<Holder>(null);
  useEffect(() => {
    if (result) showResult(holder.current);
  }, [result]);
  return holder;
}

/** When a form longer than the window is refused, its first marked field comes into view. */
export function useErrorsInView(errors: Readonly<Record<string, unknown>>): void {
  useEffect(() => {
    if (!Object.values(errors).some(Boolean)) return;
    const field = document.querySelector<HTMLElement>('main [aria-invalid="true"]');
    field?.focus({ preventScroll: true });
    field?.scrollIntoView({ block: 'center' });
  }, [errors]);
}
