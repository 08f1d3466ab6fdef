import type { Write } from '../../app/api/write.ts';
import { useStatusActions } from '../kit/status-actions.ts';

interface Cancellable {
  id: string;
  version: number;
  companyId: string;
  status: 'aktif' | 'iptal';
}

export const CANCELLABLE_LABELS = { aktif: 'Etkin', iptal: 'İptal edildi' } as const;

/** The menu entries that cancel a record of a certificate and bring it back. `noun` is what the record is called. */
export const useCancelling = <Row extends Cancellable>(setStatus: Write, noun: string) =>
  useStatusActions<Row['status'], Row>(
    setStatus,
    [
      ['iptal', 'İptal et'],
      ['aktif', 'Yeniden etkinleştir'],
    ],
    (_, next) => ({
      title: next === 'iptal' ? `${noun} iptal edilsin mi?` : `${noun} yeniden etkinleştirilsin mi?`,
      description: 'Kayıt silinmez; gerekçe sürüm geçmişine yazılır.',
      confirmLabel: next === 'iptal' ? 'İptal et' : 'Etkinleştir',
      success: `${noun} ${next === 'iptal' ? 'iptal edildi' : 'yeniden etkinleştirildi'}.`,
    }),
  );
