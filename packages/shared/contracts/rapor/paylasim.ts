/*
 * Defines how reports are shared by e-mail and WhatsApp: reading and saving the settings, testing
 * the mail account and listing past shares. Reading and saving return the same view, which tells
 * whether a password is set but has no field for the password itself. The test takes no input
 * because it works with the saved account, so changes must be saved before they can be tested.
 */
import { z } from 'zod';
import {
  EMAIL_CHANNELS,
  SHARE_CHANNELS,
  SHARE_RESULTS,
  WHATSAPP_MODES,
} from '../../rapor/sharing/channels.ts';
import { isValidSmtpHost, isValidSmtpPort, SMTP_SECURITY_MODES } from '../../rapor/sharing/smtp.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalEmail, optionalText, versionSchema } from '../fields.ts';

/**
 * A failed connection can be reported as ok false with a message, together with the host and port
 * that were tried.
 */
const smtpTestSchema = z.object({
  ok: z.boolean(),
  message: z.string(),
  host: z.string(),
  port: z.int(),
});
export type SmtpTestResult = z.output<typeof smtpTestSchema>;

/**
 * Adds the time to a test result, so the settings view can show when the last test ran.
 */
export const lastSmtpTestSchema = smtpTestSchema.extend({ at: z.string() });

const shareSettingsViewSchema = z.object({
  /** null while the settings have never been saved. */
  version: z.int().nullable(),
  /** null: the program asks each time. */
  emailChannel: z.enum(EMAIL_CHANNELS).nullable(),
  whatsappMode: z.enum(WHATSAPP_MODES),
  smtp: z.object({
    /** Server, port and sender are known. */
    configured: z.boolean(),
    fromName: nullableText,
    fromAddress: nullableText,
    host: nullableText,
    port: z.int().nullable(),
    security: z.enum(SMTP_SECURITY_MODES),
    username: nullableText,
    passwordSet: z.boolean(),
    /** The password was sealed on another computer. */
    passwordUnreadable: z.boolean(),
    keychainAvailable: z.boolean(),
    definedAt: nullableText,
    lastTest: lastSmtpTestSchema.nullable(),
  }),
});
export type ShareSettingsView = z.output<typeof shareSettingsViewSchema>;

/**
 * Shared by the save and the test as their reason for being exempt from period checks.
 */
const NO_MONTH = 'Paylaşım ayarları hiçbir ayın kaydını değiştirmez.';

export const paylasimAyarlar = defineProcedure({
  name: 'paylasim.ayarlar',
  description: 'Raporların e-posta ve WhatsApp ile nasıl paylaşılacağını verir; SMTP parolasını vermez.',
  input: z.object({}),
  output: shareSettingsViewSchema,
  permission: 'read',
});

/**
 * Version is null for the first save, matching what the view reports before settings exist.
 * Leaving the password out keeps the stored one, so removing it needs the separate clearPassword
 * flag. The host check lets null through first, because an account may be saved without a server.
 * Port uses isValidSmtpPort instead of z.int, so the numbers it refuses all get the same port
 * message.
 */
export const paylasimAyarlarKaydet = defineProcedure({
  name: 'paylasim.ayarlarKaydet',
  description:
    'Paylaşım kanallarını ve SMTP hesabını bütün kullanıcılar için kaydeder. Parola işletim sisteminin anahtar deposuyla mühürlenir; depo kullanılamıyorsa kayıt reddedilir.',
  input: z.object({
    version: versionSchema.nullable(),
    emailChannel: z.enum(EMAIL_CHANNELS).nullable(),
    whatsappMode: z.enum(WHATSAPP_MODES),
    smtp: z.object({
      fromName: optionalText(120),
      fromAddress: optionalEmail,
      host: optionalText(253).refine(
        (host) => host === null || isValidSmtpHost(host),
        'Yalnız sunucu adını yazın (ör. smtp.sirketiniz.com.tr).',
      ),
      port: z
        .number()
        .refine(isValidSmtpPort, 'Port 1 ile 65535 arasında bir tam sayı olmalıdır.')
        .nullable(),
      security: z.enum(SMTP_SECURITY_MODES),
      username: optionalText(254),
      /** Left out: the stored one stays. */
      password: z.string().max(1000).optional(),
      clearPassword: z.boolean().optional(),
    }),
  }),
  output: shareSettingsViewSchema,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Sends a real message, hence the same permission and audit flag as saving the account.
 */
export const paylasimSmtpTest = defineProcedure({
  name: 'paylasim.smtpTest',
  description:
    'Kayıtlı SMTP hesabıyla bağlanır ve hesabın kendi gönderen adresine bir deneme postası gönderir.',
  input: z.object({}),
  output: smtpTestSchema,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * All filters are optional. The two times must be full ISO date-times in UTC: 2025-01-31T00:00:00Z
 * passes, while the bare date 2025-01-31 is refused. Most fields of a share may be null, but
 * channel and result are present in each entry.
 */
export const paylasimGecmis = defineProcedure({
  name: 'paylasim.gecmis',
  description: 'Kullanıcının görebildiği son paylaşımları en yenisi başta olmak üzere listeler.',
  input: z.object({
    userId: idSchema.optional(),
    channel: z.enum(SHARE_CHANNELS).optional(),
    result: z.enum(SHARE_RESULTS).optional(),
    fromIso: z.iso.datetime().optional(),
    toIso: z.iso.datetime().optional(),
  }),
  output: z.object({
    shares: z.array(
      z.object({
        id: z.string(),
        createdAt: z.string(),
        userId: nullableText,
        userName: nullableText,
        reportTitle: nullableText,
        fileName: nullableText,
        channel: z.enum(SHARE_CHANNELS),
        recipientSummary: nullableText,
        result: z.enum(SHARE_RESULTS),
        errorText: nullableText,
      }),
    ),
  }),
  permission: 'read',
});
/**
 * Takes the type of a single entry out of the list in the output, so the entry needs no schema of
 * its own.
 */
export type ShareLogView = z.output<typeof paylasimGecmis.output>['shares'][number];

export const paylasimContracts = [
  paylasimAyarlar,
  paylasimAyarlarKaydet,
  paylasimSmtpTest,
  paylasimGecmis,
] as const;
