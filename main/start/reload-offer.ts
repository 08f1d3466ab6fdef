import type { Dialogs, MainWindow } from '#shell/types.ts';
import type { Logger } from '../runtime/log/logger.ts';

const UNEXPECTED_ERROR = 'Programda beklenmeyen bir hata oluştu.';

/** After a failure lets the user load the window anew or go on; while it shows, further failures add no box. */
export function createReloadOffer(
  dialogs: Dialogs,
  logger: Logger,
  mainWindow: () => MainWindow | null,
): (detail: string) => Promise<void> {
  let isShown = false;
  return async (detail) => {
    if (isShown) return;
    isShown = true;
    try {
      const chosen = await dialogs.messageBox({
        kind: 'error',
        title: 'Zevra',
        message: UNEXPECTED_ERROR,
        detail: `${detail} Ayrıntı günlük dosyasına yazıldı; kayıtlarınız silinmedi.`,
        buttons: ['Yeniden yükle', 'Devam et'],
        defaultButton: 0,
        cancelButton: 1,
      });
      const window = mainWindow();
      if (chosen === 0 && window && !window.closed) await window.reload();
    } catch (error) {
      logger.warn('Hata kutusu gösterilemedi.', error);
    } finally {
      isShown = false;
    }
  };
}
