/**
 * Fixes the set of tones and maps each to a symbol and to its classes. Both maps are full records,
 * so a new tone doesn't compile until it has an entry in each; the severity map is partial, and a
 * key it lacks yields undefined.
 */
export type Tone = 'neutral' | 'success' | 'warning' | 'danger' | 'info' | 'accent' | 'system';

/** Tells a tone without its colour. */
export const TONE_SYMBOL: Readonly<Record<Tone, string>> = {
  neutral: '•',
  success: '✓',
  warning: '!',
  danger: '✕',
  info: 'i',
  accent: '◆',
  system: '',
};

export const TONE_CLASS: Readonly<Record<Tone, string>> = {
  neutral: 'border-border bg-hover text-muted',
  success: 'border-success/35 bg-success-soft text-success',
  warning: 'border-warning/35 bg-warning-soft text-warning',
  danger: 'border-danger/35 bg-danger-soft text-danger',
  info: 'border-info/35 bg-info-soft text-info',
  accent: 'border-accent/35 bg-accent-soft text-accent',
  system: 'border-ink/25 bg-ink/5 text-ink',
};

/** Of a finding. */
export const SEVERITY_TONES: Readonly<Partial<Record<string, Tone>>> = {
  kritik: 'danger',
  yuksek: 'danger',
  orta: 'warning',
  dusuk: 'info',
};
