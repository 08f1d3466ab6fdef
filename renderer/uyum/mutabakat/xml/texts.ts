import {
  EFATURA_XML_YON_ADLARI,
  EFATURA_XML_YONLERI,
  type UblBulgu,
} from '#shared/beyanname/efatura/invoice.ts';
import { EMPTY_VALUE, formatMoneyMinor } from '#shared/text/display.ts';

export const DIRECTION_OPTIONS = EFATURA_XML_YONLERI.map((value) => ({
  value,
  label: EFATURA_XML_YON_ADLARI[value],
}));

export const directionOf = (chosen: unknown) => EFATURA_XML_YONLERI.find((known) => known === chosen);

export const typeText = ({ profil, tip }: { profil: string | null; tip: string | null }): string =>
  [profil, tip].filter(Boolean).join(' · ') || EMPTY_VALUE;

export const findingText = ({ farkMinor, ileti }: UblBulgu, currency: string): string =>
  farkMinor === null ? ileti : `fark ${formatMoneyMinor(farkMinor, currency)}. ${ileti}`;
