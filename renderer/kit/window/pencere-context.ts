import { createContext } from 'react';

/** What a window offers to the form that fills it. */
export interface PencereBaglami {
  /** A form with unsaved input keeps the window from closing without a question. */
  setFormDirty(dirty: boolean): void;
  /** Asks first when something would be lost. */
  requestClose(): void;
  cancelLabel?: string;
  submitLabel?: string;
}

export const PencereContext = createContext<PencereBaglami | null>(null);
