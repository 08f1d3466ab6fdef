/** The box that people type or choose in. */
export const fieldBox =
  'rounded-md border border-field-border bg-surface px-3 text-ink transition-colors hover:border-muted focus-visible:border-accent focus-visible:outline-offset-0 disabled:cursor-not-allowed disabled:border-border disabled:bg-sunken disabled:text-muted aria-invalid:border-danger aria-invalid:outline-danger';

/** Figures that line up from row to row. */
export const figures = 'text-right tabular-nums';
