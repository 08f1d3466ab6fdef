/*
 * Stands in for SMTP in tests and saves the account settings that select it as the mail channel. A
 * mail is kept before its addresses are checked, so `mails` also holds those refused altogether.
 * With three addresses, one starting with "yok", `accepted` is 2.
 */
import type { SmtpMail } from '../runtime/platform/smtp-transport.ts';
import type { TestUser } from './test-core.ts';

/** A mail server that keeps what it is sent and refuses the addresses that begin with "yok". */
export function testMailServer() {
  const mails: SmtpMail[] = [];
  const createSmtpTransport = async () => ({
    async verify() {},
    async send(mail: SmtpMail) {
      mails.push(mail);
      const addresses = [...mail.to, ...mail.cc];
      const rejected = addresses.filter((address) => address.startsWith('yok'));
      return { accepted: addresses.length - rejected.length, rejected };
    },
    close() {},
  });
  return { mails, createSmtpTransport };
}

export const saveMailAccount = (owner: TestUser) =>
  owner.call('paylasim.ayarlarKaydet', {
    version: null,
    emailChannel: 'smtp',
    whatsappMode: 'sor',
    smtp: { host: 'posta.ornek.com', port: null, security: 'starttls', fromAddress: 'buro@ornek.com' },
  });
