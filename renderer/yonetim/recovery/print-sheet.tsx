/*
 * Renders a paper copy of a recovery key, with its owner, its creation time and instructions for
 * use. It is a portal into the document body, so it stands outside the dialog that renders it, yet
 * it still mounts and unmounts with that dialog's key view. Its own classes keep it hidden on
 * screen.
 */
import { createPortal } from 'react-dom';
import { formatDateTime } from '#shared/text/dates.ts';
import './print-sheet.css';

interface Props {
  /**
   * Printed exactly as it is given, without grouping or other changes.
   */
  recoveryKey: string;
  username: string;
  createdAt: string;
}

/** What the printer gets in place of the window. */
export function PrintSheet({ recoveryKey, username, createdAt }: Props) {
  return createPortal(
    <div data-yazdirma-sayfasi className="hidden gap-6 p-8 text-base text-black">
      <h1 className="font-semibold text-2xl">Zevra — Kurtarma anahtarı</h1>
      <p>
        Kullanıcı: {username} · Üretim: {formatDateTime(createdAt)}
      </p>
      <p className="border border-black py-6 text-center font-mono text-2xl tracking-[0.2em]">
        {recoveryKey}
      </p>
      <p>
        Parolanızı unutursanız giriş ekranındaki Parolamı unuttum bağlantısından Kurtarma anahtarım var yolunu
        seçin ve bu anahtarla yeni parola belirleyin. Anahtar bir kez kullanılabilir; kullanıldıktan sonra
        yenisini üretin.
      </p>
      <p>
        Bu kâğıdı kimseyle paylaşmayın ve güvenli bir yerde saklayın. Anahtarı bilen kişi parolanızı
        değiştirebilir.
      </p>
    </div>,
    document.body,
  );
}
