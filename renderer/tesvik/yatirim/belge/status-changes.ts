// How the screen words the status changes of certificates, spendings and permits.
import type { Diib, TesvikBelgesi, TesvikHarcamasi } from '#shared/contracts/tesvik/yatirim/certificates.ts';
import {
  type DiibStatus,
  TESVIK_CERTIFICATE_STATUS_LABELS,
  TESVIK_DIIB_STATUS_LABELS,
} from '#shared/tesvik/yatirim/records.ts';
import type { CertificateStatus } from '#shared/vergi/tesvik/certificates.ts';
import { isClosing, type WordedChange } from '../../kit/status-actions.ts';

export const NO_SPENDING = 'İptal edilmiş veya arşivdeki belgeye harcama eklenemez.';

export const NO_CORRECTION =
  'Arşivdeki harcama ile iptal edilmiş veya arşivdeki belgenin harcaması düzeltilemez.';

/** The menu's entries, in their order. */
export const CERTIFICATE_CHANGES: readonly [CertificateStatus, string][] = [
  ['tamamlandi', 'Tamamlandı yap'],
  ['aktif', 'Yeniden etkinleştir'],
  ['iptal', 'İptal et'],
  ['arsiv', 'Arşive al'],
];
/**
 * The tuple type rejects a status outside DiibStatus, but a status left out here raises no compile
 * error and simply has no entry.
 */
export const DIIB_CHANGES: readonly [DiibStatus, string][] = [
  ['kapatildi', 'Kapatıldı yap'],
  ['acik', 'Yeniden aç'],
  ['iptal', 'İptal et'],
  ['arsiv', 'Arşive al'],
];

/**
 * Both statuses listed here have their own wording in spendingChange, so a new entry needs a new
 * branch there.
 */
export const SPENDING_CHANGES: readonly [TesvikHarcamasi['status'], string][] = [
  ['arsiv', 'Arşive al'],
  ['aktif', 'Yeniden etkinleştir'],
];

/**
 * The label from the shared table serves the title, the description, the button and the success
 * message, so they cannot drift apart. When isClosing accepts the status, a sentence about
 * deadline warnings is appended; otherwise an empty string keeps the description unchanged.
 */
export function certificateChange({ certificateNo }: TesvikBelgesi, status: CertificateStatus): WordedChange {
  const label = TESVIK_CERTIFICATE_STATUS_LABELS[status];
  return {
    title: `Belgeyi "${label}" yap`,
    description: `${certificateNo} numaralı belge silinmez; durumu "${label}" olur ve gerekçe sürüm geçmişine yazılır.${isClosing(status) ? ' İptal ve arşivdeki belge için süre uyarısı üretilmez.' : ''}`,
    confirmLabel: label,
    success: `Belge "${label}" durumuna alındı.`,
  };
}

/**
 * Built like certificateChange from a label table of its own, but without the sentence on deadline
 * warnings.
 */
export function diibChange({ certificateNo }: Diib, status: DiibStatus): WordedChange {
  const label = TESVIK_DIIB_STATUS_LABELS[status];
  return {
    title: `DİİB'i "${label}" yap`,
    description: `${certificateNo} numaralı DİİB silinmez; durumu "${label}" olur ve gerekçe sürüm geçmişine yazılır.`,
    confirmLabel: label,
    success: `DİİB "${label}" durumuna alındı.`,
  };
}

/**
 * The texts are written out instead of being built from a label. Any status other than 'arsiv'
 * gets the reactivation wording, so a third status would be announced as a reactivation. The
 * number shown is the certificate's, because the spending itself is not passed in.
 */
export const spendingChange = (
  { certificateNo }: TesvikBelgesi,
  status: TesvikHarcamasi['status'],
): WordedChange =>
  status === 'arsiv'
    ? {
        title: 'Harcamayı arşive al',
        description: `Harcama silinmez; arşive alınınca gerçekleşme ve hak edilen katkı hesabından çıkar. Belge ${certificateNo}.`,
        confirmLabel: 'Arşive al',
        success: 'Harcama arşive alındı.',
      }
    : {
        title: 'Harcamayı yeniden etkinleştir',
        description: `Harcama yeniden hesaba girer. Belge ${certificateNo}.`,
        confirmLabel: 'Etkinleştir',
        success: 'Harcama yeniden etkinleştirildi.',
      };
