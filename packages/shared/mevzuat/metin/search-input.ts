/*
 * Turns loose parameters into a complete search input without ever rejecting one: a value that
 * cannot be used gives way to null, an empty list or a default. Each parameter is first read as a
 * string, then checked as a date or against a list of choices where it has one.
 */
import { isValidIsoDate } from '../../dates/iso-date.ts';
import { MEVZUAT_TURLERI_DTO, type MevzuatTuru, type Yururluk } from '../kayit/kinds.ts';
import { MEVZUAT_ARAMA_YONTEMLERI, type MevzuatAramaYontemi } from './search-words.ts';

export const MEVZUAT_YURURLUK_SECENEKLERI = ['hepsi', 'yururlukte', 'mulga'] as const;
export type YururlukSecenegi = (typeof MEVZUAT_YURURLUK_SECENEKLERI)[number];

/**
 * `satisfies` also ties the labels to `Yururluk`: a state added there does not compile until it
 * has a label here.
 */
export const MEVZUAT_YURURLUK_ADLARI: Readonly<Record<YururlukSecenegi, string>> = {
  hepsi: 'Hepsi',
  yururlukte: 'Yürürlükte',
  mulga: 'Mülga',
} satisfies Record<Yururluk | 'hepsi', string>;

export interface MevzuatAramaGirdisi {
  sorgu: string;
  /** All kinds when none is named. */
  turler: readonly MevzuatTuru[];
  kurum: string | null;
  baslangic: string | null;
  bitis: string | null;
  yururluk: YururlukSecenegi;
  limit: number;
  yontem: MevzuatAramaYontemi;
}

const SHOWN_HITS = 50;

/** A search as the screen's address and its report name it. */
export function aramaGirdisiOf(parametreler: Readonly<Record<string, unknown>>): MevzuatAramaGirdisi {
  const textOf = (key: string) => {
    const value = parametreler[key];
    // A parameter given as a list or a number counts as absent.
    return typeof value === 'string' ? value : '';
  };
  const dateOf = (key: string) => (isValidIsoDate(textOf(key)) ? textOf(key) : null);
  // Returns the list's own member, which gives the narrow type without a cast; undefined when
  // nothing matches.
  const chosen = <T extends string>(key: string, choices: readonly T[]) =>
    choices.find((choice) => choice === textOf(key));
  // An unknown kind leaves `turler` empty and so widens the search to all kinds.
  const tur = chosen('tur', MEVZUAT_TURLERI_DTO);
  return {
    sorgu: textOf('q'),
    turler: tur ? [tur] : [],
    kurum: textOf('kurum') || null,
    baslangic: dateOf('bas'),
    bitis: dateOf('bit'),
    yururluk: chosen('yururluk', MEVZUAT_YURURLUK_SECENEKLERI) ?? 'hepsi',
    limit: SHOWN_HITS,
    yontem: chosen('yontem', MEVZUAT_ARAMA_YONTEMLERI) ?? 'maddede',
  };
}
