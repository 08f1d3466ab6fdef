/*
 * Holds the starting values of the reset form and the rules that decide whether it may be sent.
 * The window passes the form and the preview's answer to one function, which returns the first
 * obstacle as text for the user. A separate helper turns byte counts into short Turkish size
 * texts.
 */
import type { OperationOutput } from '#shared/contracts/registry.ts';
import {
  BULUT_ONAY_ENGELI,
  FABRIKA_SIFIRLA_ONAY_METNI,
  KULLANILAMIYOR,
} from '#shared/yonetim/factory-reset/confirmation.ts';

export type SifirlaOnizlemesi = OperationOutput<'fabrikaSifirla.onizleme'>;
export type SifirlaSonucu = OperationOutput<'fabrikaSifirla.baslat'>;

export interface SifirlaFormu {
  parola: string;
  onay: string;
  yedekAl: boolean;
  /** null stands for the default folder. */
  yedekKlasoru: string | null;
  /**
   * Describes yedekKlasoru, so the two must change together.
   */
  yedekKlasoruBulutta: boolean;
  /** Holds only for the folder that the warning named. */
  bulutOnay: boolean;
}

export const SIFIRLA_BASLANGIC_FORMU: SifirlaFormu = {
  parola: '',
  onay: '',
  yedekAl: true,
  yedekKlasoru: null,
  yedekKlasoruBulutta: false,
  bulutOnay: false,
};

interface Availability {
  kullanilabilir: boolean;
  neden: string | null;
  bulutOnayiGerekli: boolean;
}

/** Why the reset can't be started yet; null when it can. */
export function sifirlaEngeli(
  { parola, onay, bulutOnay }: SifirlaFormu,
  { kullanilabilir, neden, bulutOnayiGerekli }: Availability,
): string | null {
  // The order matters: a reset that is unavailable is reported before the user is asked to type
  // anything.
  if (!kullanilabilir) return neden ?? KULLANILAMIYOR;
  if (!parola) return 'Önce mevcut parolanızı yazın.';
  if (onay !== FABRIKA_SIFIRLA_ONAY_METNI)
    return `Onaylamak için büyük harflerle ${FABRIKA_SIFIRLA_ONAY_METNI} yazın.`;
  return bulutOnayiGerekli && !bulutOnay ? BULUT_ONAY_ENGELI : null;
}

const MEGABYTE = 1024 ** 2;
const GIGABYTE = 1024 ** 3;

/**
 * Below one megabyte the figure is whole and at least 1: 0 gives 1 KB, and 1536 / 1024 = 1.5 gives
 * 2 KB.
 */
export function boyutMetni(bytes: number): string {
  const figure = (value: number, maximumFractionDigits: number) =>
    value.toLocaleString('tr-TR', { maximumFractionDigits });
  if (bytes < MEGABYTE) return `${figure(Math.max(1, Math.round(bytes / 1024)), 0)} KB`;
  return bytes < GIGABYTE ? `${figure(bytes / MEGABYTE, 1)} MB` : `${figure(bytes / GIGABYTE, 2)} GB`;
}
