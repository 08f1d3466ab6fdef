/** Whether a line item concerns a company that keeps a certain kind of books. */
export const APPLICABILITY_STATUS_LABELS = {
  uygulanir: 'Uygulanır',
  kismen: 'Kısmen uygulanır',
  uygulanmaz: 'Uygulanmaz',
} as const;
export type ApplicabilityStatus = keyof typeof APPLICABILITY_STATUS_LABELS;

/** The tone of the badge that says so. */
export const APPLICABILITY_TONES = {
  uygulanir: 'success',
  kismen: 'warning',
  uygulanmaz: 'neutral',
} as const satisfies Record<ApplicabilityStatus, string>;
