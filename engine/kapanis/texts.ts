/*
 * Holds the fixed wording of the closing checklist: a title and a legal basis for each check, one
 * note on the whole list, and the sentence added for interim periods. Titles and bases are looked
 * up by the same code.
 */
import type { ClosingCode } from '#shared/kapanis/closing-checklist.ts';
import { INTERIM_SENTENCE } from '../bulgu/item.ts';

/**
 * The `Record` type demands an entry for each `ClosingCode`, so a new code doesn't compile until
 * it has a title here and a basis below.
 */
export const CLOSING_CHECKLIST_TITLES: Readonly<Record<ClosingCode, string>> = {
  AMORTISMAN: 'Amortisman',
  KIDEM: 'Kıdem tazminatı karşılığı',
  REESKONT: 'Senet reeskontu',
  KUR_DEGERLEME: 'Kur değerlemesi',
  STOK_SMM: 'Stok sayımı ve satışların maliyeti',
  YANSITMA: 'Maliyet hesaplarının yansıtılması',
  DONEM_AYIRICI: 'Dönem ayırıcı hesaplar',
  GECICI_VERGI: 'Geçici vergi mahsubu',
  ORTAK_CARI: 'Ortak cari hesabı faizi (adat)',
};

export const CLOSING_CHECKLIST_BASIS: Readonly<Record<ClosingCode, string>> = {
  AMORTISMAN: 'VUK md. 313–321 (amortisman); md. 320: ayrılmayan amortisman süreyi uzatmaz.',
  KIDEM: '1475 sayılı İş Kanunu md. 14; 1 Sıra No.lu MSUGT, ihtiyatlılık kavramı (372 / 472).',
  REESKONT: 'VUK md. 281 ve 285 (senetli alacak ve borçların değerlemesi).',
  KUR_DEGERLEME: 'VUK md. 280 (yabancı paralar ile yabancı para alacak ve borçların değerlemesi).',
  STOK_SMM: 'VUK md. 186 ve 274–275 (envanter ve emtianın değerlemesi); GVK md. 38.',
  YANSITMA: '1 Sıra No.lu MSUGT, Tekdüzen Hesap Planı 7/A ve 7/B seçenekleri.',
  DONEM_AYIRICI: 'VUK md. 283 ve 287 (geçici hesap kıymetleri); 1 Sıra No.lu MSUGT, dönemsellik kavramı.',
  GECICI_VERGI: 'KVK md. 32 ve 34, GVK mükerrer md. 120; Tekdüzen Hesap Planı 193, 370 ve 371.',
  ORTAK_CARI: 'KVK md. 13 (transfer fiyatlandırması yoluyla örtülü kazanç dağıtımı); KDVK md. 1 ve 27.',
};

/**
 * Limits what a status may be taken to mean: a trace of the entry was found, but its amount wasn't
 * checked.
 */
export const CLOSING_CHECKLIST_NOTE =
  'Liste yalnız mizandaki hesaplardan çıkarılır; fişleri, sayım tutanaklarını ve sözleşmeleri görmez. “Yapılmış” kaydın izinin bulunduğunu söyler, tutarının doğru olduğunu değil. Gelir ve maliyet hesapları kapatılmış bir mizanda bazı izler görünmez; kapanış öncesi mizanı kullanın.';

/**
 * Appends the sentence after a space, so the message should already end with its own full stop.
 */
export const withInterim = (message: string, interim: boolean): string =>
  interim ? `${message} ${INTERIM_SENTENCE}` : message;
