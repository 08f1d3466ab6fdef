/*
 * Sets the shape of the calls that pass a saved report on by e-mail, WhatsApp or the clipboard.
 * Each starts from the report's id; a draft call supplies texts and suggested recipients, which a
 * caller can then send with a sharing call. Drafting is a read without audit, while the sharing
 * calls are audited and say why they touch no month. E-mail and WhatsApp answer with a union on
 * `status`, so a caller must look at it before it reads the other fields.
 */
import { z } from 'zod';
import { EMAIL_CHANNELS, WHATSAPP_TARGETS } from '../../rapor/sharing/channels.ts';
import { RECIPIENT_SOURCES } from '../../rapor/sharing/recipients.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalText } from '../fields.ts';

/**
 * Stands in both the limit and its sentence, so the two can't drift apart.
 */
const MOST_ADDRESSES = 50;

export const addressesSchema = z
  .array(
    z
      .string()
      .trim()
      .max(200)
      .regex(z.regexes.email, 'E-posta adreslerini ad@ornek.com biçiminde, virgülle ayırarak yazın.'),
  )
  .max(MOST_ADDRESSES, `En fazla ${MOST_ADDRESSES} adres yazılabilir.`);

/**
 * E-mail and phone suggestions share this shape; the values are plain text here and aren't checked
 * as addresses or numbers.
 */
const contactsSchema = z.array(
  z.object({ value: z.string(), label: z.string(), source: z.enum(RECIPIENT_SOURCES) }),
);

const sharing = { permission: 'export', module: 'rapor' } as const;
/**
 * Adds the audit to the common settings. An audited contract has to give either a month or a
 * reason for having none, hence the sentence.
 */
const logged = {
  ...sharing,
  audit: true,
  periodExempt: 'Rapor paylaşmak hiçbir ayın kaydını değiştirmez.',
} as const;
/**
 * The sentence in an answer, without a limit. The `message` in the WhatsApp input is another
 * field, with a limit of its own.
 */
const message = z.string();
/** A channel's own failure is an answer: it stands in the share log like any other. */
const failed = z.object({ status: z.literal('hata'), message });

export const paylasimTaslak = defineProcedure({
  name: 'paylasim.taslak',
  description:
    'Kaydedilmiş bir rapor için e-posta ve WhatsApp metinlerini ve alıcı önerilerini verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ reportId: idSchema }),
  output: z.object({
    subject: z.string(),
    body: z.string(),
    whatsappMessage: z.string(),
    sizeWarning: nullableText,
    emailContacts: contactsSchema,
    phoneContacts: contactsSchema,
  }),
  ...sharing,
});
export type ShareDraft = z.output<typeof paylasimTaslak.output>;

/**
 * The address limit counts for `to` and `cc` separately, so 50 in each are accepted. Only the
 * answer "gonderildi" carries a number of accepted recipients; "istemci_acildi" tells how the file
 * was handed over instead.
 */
export const paylasimEposta = defineProcedure({
  name: 'paylasim.eposta',
  description:
    'Kaydedilmiş raporu programın SMTP hesabıyla gönderir ya da posta programında yeni ileti açar.',
  input: z.object({
    reportId: idSchema,
    channel: z.enum(EMAIL_CHANNELS),
    to: addressesSchema,
    cc: addressesSchema,
    subject: z.string().trim().max(250, 'Konu en fazla 250 karakter olabilir.'),
    body: z.string().max(10_000, 'İleti en fazla 10.000 karakter olabilir.'),
  }),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('gonderildi'), accepted: z.int(), message }),
    z.object({
      status: z.literal('istemci_acildi'),
      attachment: z.enum(['outlook', 'pano', 'yol']),
      message,
    }),
    failed,
  ]),
  ...logged,
});
export type EmailShare = z.output<typeof paylasimEposta.output>;

/**
 * The answer repeats `mode` because it may differ from the one asked for.
 */
export const paylasimWhatsapp = defineProcedure({
  name: 'paylasim.whatsapp',
  description:
    'Kaydedilmiş raporu panoya kopyalar ve WhatsApp’ı hazır mesajla açar; gönderimi kullanıcı tamamlar.',
  input: z.object({
    reportId: idSchema,
    phone: optionalText(40),
    message: z.string().max(1000, 'Mesaj en fazla 1.000 karakter olabilir.'),
    mode: z.enum(WHATSAPP_TARGETS),
  }),
  output: z.discriminatedUnion('status', [
    z.object({
      status: z.literal('hazirlandi'),
      /** The one that was opened. */
      mode: z.enum(WHATSAPP_TARGETS),
      fellBackToWeb: z.boolean(),
      clipboard: z.enum(['dosya', 'yol']),
      message,
    }),
    failed,
  ]),
  ...logged,
});
export type WhatsappShare = z.output<typeof paylasimWhatsapp.output>;

/**
 * The answer has a value that can't be asked for, "yol", so read what the clipboard holds from the
 * answer and not from the request.
 */
export const paylasimPano = defineProcedure({
  name: 'paylasim.pano',
  description: 'Kaydedilmiş raporun dosyasını ya da kısa özetini panoya kopyalar.',
  input: z.object({ reportId: idSchema, what: z.enum(['dosya', 'ozet']) }),
  output: z.object({ clipboard: z.enum(['dosya', 'yol', 'metin']), message }),
  ...logged,
});
export type ClipboardShare = z.output<typeof paylasimPano.output>;

export const shareContracts = [paylasimTaslak, paylasimEposta, paylasimWhatsapp, paylasimPano] as const;
