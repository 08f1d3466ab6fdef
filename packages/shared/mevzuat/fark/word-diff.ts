import { type Islem, islemleriBul } from './edit-steps.ts';

/** A word with the amounts, dates and endings that belong to it ("1.200,50", "Kanun’un"), or one other character. */
const BIRIM_DESENI = /[\p{L}\p{N}][\p{L}\p{M}\p{N}]*(?:[.,/’'-][\p{L}\p{N}][\p{L}\p{M}\p{N}]*)*|\S/gu;

export interface Birim {
  cekirdek: string;
  /** What stands between it and the next one. */
  bosluk: string;
}

/** All pieces in order give the text back. */
export function birimlere(metin: string): { onBosluk: string; birimler: Birim[] } {
  const found = [...metin.matchAll(BIRIM_DESENI)];
  return {
    onBosluk: metin.slice(0, found[0]?.index),
    birimler: found.map(({ 0: cekirdek, index }, place) => ({
      cekirdek,
      bosluk: metin.slice(index + cekirdek.length, found[place + 1]?.index),
    })),
  };
}

export interface FarkParcasi {
  kind: Islem['islem'];
  text: string;
}

/** What stayed and what was added gives the new text; a difference in spacing alone is none. */
export function diffWords(eski: string, yeni: string): FarkParcasi[] {
  const [old, current] = [birimlere(eski), birimlere(yeni)];
  const steps = islemleriBul(
    old.birimler.map(({ cekirdek }) => cekirdek),
    current.birimler.map(({ cekirdek }) => cekirdek),
  );
  const parcalar: FarkParcasi[] = [];
  const unread = { old: old.onBosluk, current: current.onBosluk };
  for (const { islem, i, j } of steps) {
    const side = islem === 'cikarildi' ? 'old' : 'current';
    const birim = islem === 'cikarildi' ? old.birimler[i] : current.birimler[j];
    const text = unread[side] + (birim?.cekirdek ?? '') + (birim?.bosluk ?? '');
    unread[side] = '';
    const last = parcalar.at(-1);
    if (last?.kind === islem) last.text += text;
    else parcalar.push({ kind: islem, text });
  }
  return parcalar;
}

export const kelimeSayisi = (metin: string): number => metin.match(/[\p{L}\p{N}]+/gu)?.length ?? 0;

export function farkKelimeSayilari(parcalar: readonly FarkParcasi[]): {
  eklenen: number;
  cikarilan: number;
} {
  const countOf = (kind: FarkParcasi['kind']) =>
    parcalar.filter((each) => each.kind === kind).reduce((sum, { text }) => sum + kelimeSayisi(text), 0);
  return { eklenen: countOf('eklendi'), cikarilan: countOf('cikarildi') };
}
