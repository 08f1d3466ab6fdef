/*
 * Turns pasted text into an https address on the gazette's own host, or into a Turkish reason for
 * refusing it. The checks go from coarse to fine: readable, scheme, host, day page, then the two
 * address patterns. The patterns are tested on the rebuilt address, so what passes is exactly what
 * is returned. The date comes from the file name alone and may be null for an accepted link.
 */
import { isValidIsoDate } from '#shared/dates/iso-date.ts';
import {
  pdfAdresiMi,
  RESMI_GAZETE_PDF_DESENI,
  RESMI_GAZETE_SAYFA_DESENI,
} from '#shared/mevzuat/kaynak/gazete/adresler.ts';
import { KAYNAK_ADRESLERI } from '#shared/mevzuat/kaynak/kaynaklar.ts';

export interface GazeteBaglantisi {
  /** An issue or an item as PDF, or an item's page. */
  tur: 'pdf' | 'sayfa';
  url: string;
  tarih: string | null;
}

const { resmiGazete } = KAYNAK_ADRESLERI;
const HOST = new URL(resmiGazete).host;
const DOMAIN = HOST.replace(/^www\./, '');

const UNREADABLE = 'Bağlantı okunamadı. Resmî Gazete sayfasının adresini olduğu gibi yapıştırın.';
const DAY_PAGE =
  'Bu bağlantı günün sayısının ana sayfasıdır. Başlıkları “Bugün” ekranında işaretleyip analiz edin ya da bir başlığın sayfa adresini (…/eskiler/2026/10/20261028-1.htm) ya da sayı PDF’inin adresini (…/20261028.pdf) yapıştırın.';
const EXAMPLES = ['/eskiler/2026/10/20261028.pdf', '/eskiler/2026/10/20261028-1.htm'].map(
  (path) => new URL(path, resmiGazete).href,
);
const UNKNOWN = `Bu adres bir Resmî Gazete sayı PDF’i ya da başlık sayfası olarak tanınmadı. Örnekler: ${EXAMPLES.join(' ya da ')}`;

/** A link that a user pasted, in the one form in which it is fetched, or why it isn't. */
export function baglantiyiCoz(
  text: string,
): ({ ok: true } & GazeteBaglantisi) | { ok: false; neden: string } {
  const refused = (neden: string) => ({ ok: false, neden }) as const;
  const typed = text.trim();
  // Without a scheme the URL parser refuses the text, so https is put before
  // "resmigazete.gov.tr/…".
  const address = /^[a-z]+:\/\//i.test(typed) ? typed : `https://${typed}`;
  if (!URL.canParse(address)) return refused(UNREADABLE);
  const { protocol, host, pathname } = new URL(address);
  if (protocol !== 'https:' && protocol !== 'http:')
    return refused(`Yalnız Resmî Gazete sitesinin güvenli adresi (${resmiGazete}) kabul edilir.`);
  // host keeps a port that isn't the scheme's default, so ":8443" fails here.
  if (host !== HOST && host !== DOMAIN)
    return refused(`Yalnız ${DOMAIN} adresleri kabul edilir; başka bir siteden belge alınmaz.`);
  // Has to come before the patterns, or a day page would get the general refusal instead of this
  // advice.
  if (/^\/(?:\d{2}\.\d{2}\.\d{4}|fihrist)?\/?$/.test(pathname)) return refused(DAY_PAGE);
  const url = `https://${HOST}${pathname}`;
  if (!RESMI_GAZETE_PDF_DESENI.test(url) && !RESMI_GAZETE_SAYFA_DESENI.test(url)) return refused(UNKNOWN);
  return { ok: true, tur: pdfAdresiMi(url) ? 'pdf' : 'sayfa', url, tarih: adrestenTarih(url) };
}

/** The day, with which the file's name begins. */
export function adrestenTarih(address: string): string | null {
  const file = address.slice(address.lastIndexOf('/') + 1);
  // "20261028M1-4.PDF" gives 2026-10-28; a name without eight leading digits stays as it is and
  // goes to the date check.
  const date = file.replace(/^(\d{4})(\d{2})(\d{2}).*$/s, '$1-$2-$3');
  return isValidIsoDate(date) ? date : null;
}
