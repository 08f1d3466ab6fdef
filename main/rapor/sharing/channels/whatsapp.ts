/*
 * Puts a report file on the clipboard, then opens a WhatsApp chat where the user pastes it by
 * hand. The desktop application is tried only when it was asked for, and WhatsApp Web is both the
 * other choice and the fallback. The result is an outcome for the window and the share log, with
 * the phone number masked in what the log keeps.
 */
import type { WhatsappShare } from '#shared/contracts/rapor/share.ts';
import { WHATSAPP_TARGET_LABELS, type WhatsappTarget } from '#shared/rapor/sharing/channels.ts';
import type { GeneratedReportRow } from '../../../db/stores/rapor/generated-reports.ts';
import type { ShareSystem } from '../../../runtime/platform/share-system.ts';
import { failedShare, type ShareDeps, type ShareOutcome } from '../outcome.ts';
import { copyFileToClipboard } from './clipboard.ts';
import { assertShareUrl, whatsappUrl } from './links.ts';

const HINTS = {
  dosya: 'Dosya panoda: sohbeti seçin, Ctrl+V ile dosyayı yapıştırın ve Gönder’e basın.',
  yol: 'Dosya panoya dosya olarak kopyalanamadı; panoda dosyanın yolu var. Dosyayı WhatsApp’taki ek (ataş) düğmesiyle ekleyin.',
};

/** Enough to know a number again, too little to call it. */
const maskPhone = (digits: string) =>
  `+${digits.slice(0, 2)}${'*'.repeat(digits.length - 6)}${digits.slice(-4)}`;

interface WhatsappRequest {
  /** Digits with the country's code. */
  phone: string | null;
  message: string;
  mode: WhatsappTarget;
}

async function opens(
  share: ShareSystem,
  target: WhatsappTarget,
  { phone, message }: WhatsappRequest,
): Promise<boolean> {
  // Stands outside the try, so a URL that is refused here throws to the caller instead of counting
  // as a window that didn't open.
  const url = assertShareUrl(whatsappUrl(target, phone, message));
  try {
    // Without this check a computer that lacks the application would be sent a link that nothing
    // handles; false makes the caller go on to the web.
    if (target === 'uygulama' && !(await share.isProtocolRegistered('whatsapp'))) return false;
    await share.openExternal(url);
    return true;
  } catch {
    return false;
  }
}

export async function shareByWhatsapp(
  deps: ShareDeps,
  { filePath }: GeneratedReportRow,
  request: WhatsappRequest,
): Promise<ShareOutcome<WhatsappShare>> {
  // Twelve digits become a plus sign, the first two, six stars and the last four. Fewer than six
  // digits would make the repeat count negative, which throws. A null phone stays null.
  const recipients = request.phone && maskPhone(request.phone);
  const clipboard = await copyFileToClipboard(deps, filePath);
  // A request for 'web' skips this attempt, and one for 'uygulama' that fails here gets a second
  // try on the next line.
  const inApplication = request.mode === 'uygulama' && (await opens(deps.share, 'uygulama', request));
  if (!inApplication && !(await opens(deps.share, 'web', request)))
    return failedShare(
      `whatsapp_${request.mode}`,
      recipients,
      'WhatsApp açılamadı: varsayılan tarayıcı başlatılamadı. Dosya panoda; WhatsApp’ı kendiniz açıp sohbete Ctrl+V ile yapıştırabilirsiniz.',
    );
  const mode = inApplication ? 'uygulama' : 'web';
  // True only for 'uygulama' asked and 'web' opened.
  const fellBackToWeb = mode !== request.mode;
  const opened = fellBackToWeb
    ? 'WhatsApp masaüstü uygulaması bulunamadığı için WhatsApp Web açıldı.'
    : `${WHATSAPP_TARGET_LABELS[mode]} açıldı.`;
  return {
    output: {
      status: 'hazirlandi',
      mode,
      fellBackToWeb,
      clipboard,
      message: `${opened} ${HINTS[clipboard]}`,
    },
    channel: `whatsapp_${mode}`,
    result: 'hazirlandi',
    recipients,
    errorText: null,
  };
}
