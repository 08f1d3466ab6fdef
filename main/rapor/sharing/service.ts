/*
 * Registers the operations for share settings, the SMTP test and the share history, and then the
 * channels themselves. Saving goes through share-settings and is audited without the password. The
 * SMTP test has two stages: testAccount does the slow network work, and keepTest then stores its
 * result if the saved server is still the same.
 */
import { isDeepStrictEqual } from 'node:util';
import {
  paylasimAyarlar,
  paylasimAyarlarKaydet,
  paylasimGecmis,
  paylasimSmtpTest,
  type SmtpTestResult,
} from '#shared/contracts/rapor/paylasim.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { PAYLASIM_SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { listShareLog } from '../../db/stores/rapor/share-log.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { PlatformAdapters } from '../../runtime/platform/platform.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { reportViewerOf } from '../open-results.ts';
import { registerChannels } from './channels/service.ts';
import {
  auditView,
  keepLastTest,
  readShareSettings,
  readSmtpPassword,
  saveShareSettings,
  smtpAccountOf,
  toShareSettingsDto,
} from './share-settings.ts';
import { sendSmtp, smtpErrorDetails, smtpErrorMessage, verifySmtp } from './smtp.ts';

const TEST_SUBJECT = 'Zevra deneme postası';
const TEST_BODY =
  'Bu ileti Zevra’nın paylaşım ayarlarındaki SMTP hesabını denemek için gönderildi. Size ulaştıysa hesap çalışıyor; yanıtlamanız gerekmez.';
/**
 * The history answers with at most this many rows; the limit is set here and not by the caller.
 */
const SHOWN_SHARES = 100;

export function registerPaylasimService(router: Router, deps: ServiceDeps): void {
  const { platform } = deps.yonetim;
  const { keyProtector } = platform;
  router.handle(paylasimAyarlar, (_input, { db }) => toShareSettingsDto(db, keyProtector));
  router.handle(paylasimAyarlarKaydet, (input, ctx) => {
    // The rest object holds smtpDefined and credentialChanged, which go into the audit entry
    // beside the new settings.
    const { before, after, ...changed } = saveShareSettings(ctx.repo, keyProtector, input);
    // Every company's reports go over this one account.
    if (!ctx.scope.all && (changed.credentialChanged || !isDeepStrictEqual(before.smtp, after.smtp)))
      throw new ZvError(
        'YETKI_YOK',
        'E-posta hesabı bütün şirketler için ortaktır; yalnız tüm şirketlere erişimi olan biri değiştirebilir.',
      );
    auditRecord(ctx, {
      table: 'settings',
      id: PAYLASIM_SETTING_KEYS.settings,
      before: auditView(before),
      after: { ...auditView(after), ...changed },
    });
    return toShareSettingsDto(ctx.db, keyProtector);
  });
  router.handle(paylasimSmtpTest, keepTest, { prepare: (_input, ctx) => testAccount(ctx, platform) });
  router.handle(paylasimGecmis, (filter, ctx) => ({
    shares: listShareLog(ctx.db, { ...filter, ...reportViewerOf(ctx), limit: SHOWN_SHARES }),
  }));
  registerChannels(router, deps);
}

async function testAccount(
  { db, logger }: HandlerContext,
  { keyProtector, networkEnabled, share: system }: PlatformAdapters,
): Promise<SmtpTestResult> {
  const settings = readShareSettings(db);
  const account = smtpAccountOf(settings);
  // A missing account throws, so there is no result to keep. A closed network, below, returns a
  // failed result instead, and keepTest stores that one like any other.
  if (!account)
    throw new ZvError(
      'DOGRULAMA',
      'SMTP hesabı kayıtlı değil. Önce sunucu, port ve gönderen adresini yazıp Kaydet düğmesine basın.',
    );
  const { host, port, fromAddress } = account;
  if (!networkEnabled)
    return {
      ok: false,
      host,
      port,
      message: 'Dış bağlantı bu oturumda kapalı olduğu için deneme postası gönderilmedi.',
    };
  // Account and saved server come from the same read, so the endpoint check in smtp.ts can only
  // fail here on an invalid host or port.
  const access = { system, account, saved: settings.smtp, password: readSmtpPassword(db, keyProtector) };
  try {
    await verifySmtp(access);
    // The sender is also the only recipient, so a test disturbs nobody else.
    const mail = { to: [fromAddress], cc: [], subject: TEST_SUBJECT, text: TEST_BODY, attachments: [] };
    await sendSmtp(access, mail);
  } catch (error) {
    // The log gets only the reduced details, and the user gets a sentence chosen from them.
    logger.warn('SMTP bağlantı testi başarısız.', smtpErrorDetails(error));
    return { ok: false, message: smtpErrorMessage(error), host, port };
  }
  const message = `Bağlantı başarılı: deneme postası ${fromAddress} adresine gönderildi.`;
  return { ok: true, message, host, port };
}

/** A result is kept unless another server was saved while the test ran. */
function keepTest(
  _input: unknown,
  { db, repo, now }: HandlerContext,
  result: SmtpTestResult,
): SmtpTestResult {
  // Read again because the test took time. If port 587 was tested and 2525 has been saved since,
  // the caller still gets the result but it isn't stored.
  const { host, port } = readShareSettings(db).smtp;
  if (host === result.host && port === result.port) keepLastTest(repo, { ...result, at: now });
  return result;
}
