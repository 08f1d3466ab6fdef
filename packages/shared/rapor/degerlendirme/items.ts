import type { AttentionItem, AttentionPriority, GuidanceStep, SummaryTarget } from './summary.ts';

export const maddeOlustur = (
  oncelik: AttentionPriority,
  metin: string,
  options: Omit<AttentionItem, 'oncelik' | 'metin'> = {},
): AttentionItem => ({ oncelik, metin, ...options });

export const adimOlustur = (adim: string, options: Omit<GuidanceStep, 'adim'> = {}): GuidanceStep => ({
  adim,
  ...options,
});

export const hedef = (rota: string, options: Omit<SummaryTarget, 'rota'> = {}): SummaryTarget => ({
  rota,
  ...options,
});

const ITEM_LENGTH = 240;

/** Cuts between words, so that no amount loses its last digits. */
export function kisalt(text: string, max = ITEM_LENGTH): string {
  if (text.length <= max) return text;
  const lastBlank = text.lastIndexOf(' ', max - 1);
  return `${text.slice(0, lastBlank > 0 ? lastBlank : max - 1)}…`;
}

/** Which rules made a run's figures. */
export const surumMetni = (run: { engineVersion: string; formulaPackVersion: string }): string =>
  `motor ${run.engineVersion}, formül paketi ${run.formulaPackVersion}`;

/** The first names of a list: "A, B ve 3 diğeri". */
export const listeMetni = (names: readonly string[], shown: number): string =>
  names.slice(0, shown).join(', ') + (names.length > shown ? ` ve ${names.length - shown} diğeri` : '');
