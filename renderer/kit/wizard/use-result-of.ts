import { useState } from 'react';
import type { WizardState } from './engine/state.ts';

/**
 * What was calculated from a wizard's fields: nothing once they have changed, also while it was being calculated. Keep a
 * result with the function of the render in which its calculation began.
 */
export function useResultOf<Result>({ fields }: WizardState) {
  const [kept, setKept] = useState<{ fields: WizardState['fields']; result: Result }>();
  const keep = (result: Result) => setKept({ fields, result });
  return [kept?.fields === fields ? kept.result : undefined, keep] as const;
}
