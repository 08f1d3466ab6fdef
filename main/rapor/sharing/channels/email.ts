/*
 * Shares a report by e-mail, either sent directly over SMTP or prepared in the user's own mail
 * program. Both ways resolve to a ShareOutcome, and expected failures are returned as one rather
 * than thrown, so the caller can log the attempt. The mail program is tried in steps: Outlook with
 * the file attached, then a mail link with the file, or at least its path, on the clipboard. SMTP
 * results count as sent, those of a mail program only as prepared, because the user still has to
 * press send.
 */
import { readFile } from 'node:fs/promises';
import type { EmailShare } from '#shared/contracts/rapor/share.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { REPORT_FORMAT_EXTENSIONS, type ReportFormat } from '#shared/rapor/formats.ts';
import type { EmailChannel } from '#shared/rapor/sharing/channels.ts';
import { EPOSTA_ADRES_SINIRI } from '#shared/rapor/sharing/mail-address.ts';
import type { Db } from '../../../db/connection.ts';
import type { GeneratedReportRow } from '../../../db/stores/rapor/generated-reports.ts';
import { failedShare, type ShareDeps, type ShareOutcome } from '../outcome.ts';
import { readShareSettings, readSmtpPassword, smtpAccountOf } from '../share-settings.ts';
import { sendSmtp, smtpErrorDetails, smtpErrorMessage } from '../smtp.ts';
import { copyFileToClipboard } from './clipboard.ts';
import { assertShareUrl, buildMailto, type EmailMessage, outlookComposeArgs } from './links.ts';
import { findOutlookPath } from './outlook.ts';

const NETWORK_DISABLED_MESSAGE = 'Dış bağlantı bu oturumda kapalı olduğu için e-posta gönderilmedi.';

/**
 * Keyed by ReportFormat, so a new format doesn't compile until it has its media type here.
 */
const MEDIA_TYPES: Readonly<Record<ReportFormat, string>> = {
  pdf: 'application/pdf',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  html: 'text/html; charset=utf-8',
};

/**
 * The key tells how the file gets into the mail: attached already, pasted from the clipboard, or
 * attached by hand from the copied path.
 */
const OPENED_MESSAGES = {
  outlook:
    'Outlook yeni ileti penceresini dosya ekli olarak açtı. İletiyi denetleyip Gönder düğmesine basın.',
  pano: 'Posta programınızda yeni ileti açıldı. Dosya panoda: eklemek için ileti gövdesine tıklayıp Ctrl+V tuşlarına basın.',
  yol: 'Posta programınızda yeni ileti açıldı. Dosya panoya dosya olarak kopyalanamadı; panoda dosyanın yolu var. Dosyayı ileti penceresindeki ek düğmesiyle ekleyin.',
};

/**
 * The log gets copies after the main recipients in one list. With no address at all the joined
 * text is empty and becomes null.
 */
const emailRecipients = ({ to, cc }: EmailMessage) => [...to, ...cc].join(', ') || null;

export const shareByEmail = (
  db: Db,
  deps: ShareDeps,
  report: GeneratedReportRow,
  message: EmailMessage & { channel: EmailChannel },
) =>
  message.channel === 'smtp' ? sendBySmtp(db, deps, report, message) : openMailClient(deps, report, message);

/**
 * Checks run from cheap to costly: recipients, account, network, then the file. Nothing is sent
 * unless all of them pass.
 */
export async function sendBySmtp(
  db: Db,
  { share: system, networkEnabled, keyProtector, logger }: ShareDeps,
  { filePath, fileName, format }: GeneratedReportRow,
  message: EmailMessage,
): Promise<ShareOutcome<EmailShare>> {
  const { to, cc, subject, body: text } = message;
  const recipients = emailRecipients(message);
  const failed = (reason: string) => failedShare('eposta_smtp', recipients, reason);
  // Addresses in cc alone are not enough.
  if (!to.length) return failed('E-posta gönderilmedi: en az bir alıcı adresi yazın.');
  const settings = readShareSettings(db);
  const account = smtpAccountOf(settings);
  if (!account)
    return failed(
      'SMTP hesabı ayarlı olmadığı için e-posta gönderilmedi. Yönetim > Ayarlar ve Hesabım > Paylaşım bölümünden hesabı kaydedin veya Posta programım seçeneğini kullanın.',
    );
  if (!networkEnabled) return failed(NETWORK_DISABLED_MESSAGE);
  // Only a failed read gives null. An empty file still gives a Buffer, which is truthy and goes
  // on.
  const content = await readFile(filePath).catch(() => null);
  if (!content)
    return failed('Rapor dosyası okunamadı; dosya başka bir programda açık olabilir veya taşınmış olabilir.');
  // A row without a file name gets a plain one from its format, such as rapor.html.
  const filename = fileName || `rapor.${REPORT_FORMAT_EXTENSIONS[format]}`;
  const attachments = [{ filename, content, contentType: MEDIA_TYPES[format] }];
  // Reading the password is inside the try as well, so a failure there also becomes a logged
  // outcome.
  try {
    const access = { system, account, saved: settings.smtp, password: readSmtpPassword(db, keyProtector) };
    const { accepted, rejected } = await sendSmtp(access, { to, cc, subject, text, attachments });
    // With one address accepted and one rejected this reads as 1 sent and 1 refused. It stays null
    // when nobody was refused, which leaves errorText empty in the log.
    const refusal = rejected.length
      ? `E-posta ${accepted} alıcıya gönderildi; ${rejected.length} adres sunucu tarafından reddedildi.`
      : null;
    const output = {
      status: 'gonderildi',
      accepted,
      message: refusal ?? `E-posta ${accepted} alıcıya gönderildi.`,
    } as const;
    return { output, channel: 'eposta_smtp', result: 'basarili', recipients, errorText: refusal };
  } catch (error) {
    // The message of a ZvError is shown as it is. Other errors are translated for the user, and
    // their details go to the logger only.
    if (error instanceof ZvError) return failed(error.message);
    logger.warn('SMTP gönderimi başarısız.', smtpErrorDetails(error));
    return failed(smtpErrorMessage(error));
  }
}

async function openMailClient(
  deps: ShareDeps,
  { filePath }: GeneratedReportRow,
  message: EmailMessage,
): Promise<ShareOutcome<EmailShare>> {
  const { share, logger } = deps;
  const recipients = emailRecipients(message);
  // Built late, because which message fits depends on the step that worked.
  const opened = (attachment: keyof typeof OPENED_MESSAGES): ShareOutcome<EmailShare> => ({
    output: { status: 'istemci_acildi', attachment, message: OPENED_MESSAGES[attachment] },
    channel: 'eposta_istemci',
    result: 'hazirlandi',
    recipients,
    errorText: null,
  });
  // Built before Outlook is looked for, so the length limit holds for both ways. buildMailto has
  // already shortened or dropped the body, so a link still too long is due to recipients and
  // subject.
  const link = buildMailto(message);
  // The system would cut some of the addresses off without a word.
  if (link.length > EPOSTA_ADRES_SINIRI)
    return failedShare(
      'eposta_istemci',
      recipients,
      'Alıcılar ve konu posta programına tek seferde aktarılamayacak kadar uzun. Alıcıları bölün ya da Programdan gönder (SMTP) seçeneğini kullanın.',
    );
  const outlook = await findOutlookPath(share);
  if (outlook)
    try {
      // Awaited inside the try, so that a failed start leads on to the mail link instead of ending
      // the share.
      await share.launch(outlook, outlookComposeArgs(message, filePath));
      return opened('outlook');
    } catch (error) {
      // Its words only: the failure also holds the arguments, which are the message.
      logger.warn('Outlook başlatılamadı; varsayılan posta programı denenecek.', String(error));
    }
  // A mail link can't carry a file, so the file must be on the clipboard by the time the message
  // window opens.
  const clipboard = await copyFileToClipboard(deps, filePath);
  try {
    // The address check sits inside the try, so a refused link ends in the same failure as a mail
    // program that won't open.
    await share.openExternal(assertShareUrl(link));
  } catch {
    return failedShare(
      'eposta_istemci',
      recipients,
      'Varsayılan posta programı açılamadı. Windows ayarlarında varsayılan e-posta uygulamasını seçin veya Programdan gönder (SMTP) seçeneğini kullanın.',
    );
  }
  return opened(clipboard === 'dosya' ? 'pano' : 'yol');
}
