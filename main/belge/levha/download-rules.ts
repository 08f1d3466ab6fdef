import { defined } from '#shared/money/defined.ts';
import { LEVHA_PORTAL_ALANLARI } from '../../runtime/net/allowlist.ts';

/** The portals from which taxpayers fetch their plates. */
export const LEVHA_OTURUM_ALANLARI: readonly string[] = LEVHA_PORTAL_ALANLARI.map(({ host }) => host);

export const LEVHA_OTURUM_SINIRLAR = {
  maxPdfBayt: defined(
    15 * 1024 * 1024,
    'Teknik sınır: levha tek sayfadır; taranmış hâli de birkaç MB tutar.',
    '2026-01-01',
  ),
  maxRed: defined(50, 'Teknik sınır: kullanıcı yalnız son indirmelerinin nedenine bakar.', '2026-01-01'),
  maxLevha: defined(
    200,
    'Teknik sınır: tablodaki levhaların dosyaları onaylanana dek bellekte durur.',
    '2026-01-01',
  ),
};

export const PDF_MIME_TURLERI: readonly string[] = ['application/pdf', 'application/x-pdf'];
/** What servers announce for any file; its name then tells. */
export const GENEL_MIME_TURLERI: readonly string[] = [
  '',
  'application/octet-stream',
  'application/download',
  'application/force-download',
  'application/x-download',
  'binary/octet-stream',
];

const LOOPBACK = '127.0.0.1';

/** A server on this computer that a self-check run puts in the place of the portals. */
export interface EkIzin {
  yerelAlan: string | null;
}
export const EK_IZIN_YOK: EkIzin = { yerelAlan: null };

/** Where an address leads; what a page's own script has put together belongs to that page. */
const placeOf = (address: string): URL | null => URL.parse(address.replace(/^blob:/, ''));

/** Whether an address may serve a plate. */
export function alanIzinliMi(address: string, { yerelAlan }: EkIzin = EK_IZIN_YOK): boolean {
  const url = placeOf(address);
  if (!url || url.username || url.password) return false;
  if (url.hostname === LOOPBACK && yerelAlan === LOOPBACK) return /^https?:$/.test(url.protocol);
  return url.protocol === 'https:' && LEVHA_OTURUM_ALANLARI.includes(url.hostname);
}

export interface IndirmeBilgisi {
  /** The address and every redirect, in order. */
  addresses: readonly string[];
  mimeType: string;
  fileName: string;
  /** As announced; 0 when unknown. */
  totalBytes: number;
}

export type IndirmeKarari = { kabul: true } | { kabul: false; alan: string | null; neden: string };

const hostOf = (address: string): string | null => placeOf(address)?.hostname || null;

function isPdf({ mimeType, fileName }: IndirmeBilgisi): boolean {
  const type = (mimeType.split(';')[0] ?? '').trim().toLowerCase();
  return (
    PDF_MIME_TURLERI.includes(type) || (GENEL_MIME_TURLERI.includes(type) && /\.pdf$/i.test(fileName.trim()))
  );
}

/** Decides on a download by what is known before its first byte. */
export function indirmeKarari(download: IndirmeBilgisi, ekIzin: EkIzin = EK_IZIN_YOK): IndirmeKarari {
  const addresses = download.addresses.length ? download.addresses : [''];
  const foreign = addresses.find((address) => !alanIzinliMi(address, ekIzin));
  if (foreign !== undefined) {
    const alan = hostOf(foreign);
    const where = alan ? ` (${alan})` : '';
    const neden = `Dosya izinli GİB / e-Devlet alanlarının dışından geldiği için alınmadı${where}.`;
    return { kabul: false, alan, neden };
  }
  const alan = hostOf(addresses.at(-1) ?? '');
  if (!isPdf(download))
    return { kabul: false, alan, neden: 'Dosya bir PDF olmadığı için alınmadı; yalnız PDF kabul edilir.' };
  if (download.totalBytes > LEVHA_OTURUM_SINIRLAR.maxPdfBayt.value)
    return {
      kabul: false,
      alan,
      neden: 'Dosya vergi levhası olamayacak kadar büyük (15 MB üstü) olduğu için alınmadı.',
    };
  return { kabul: true };
}
