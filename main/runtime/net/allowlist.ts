import { trustingFetch } from './certificates.ts';

interface AllowedHost {
  host: string;
  purpose: string;
}

/** The maker's own service; a reserved name that no one can register until the real one is entered. */
export const MAKER_HOST = 'servis.zevra.example';

/** The user signs in to these himself, in the window for the tax plates; the program requests none. */
export const LEVHA_PORTAL_ALANLARI: readonly AllowedHost[] = [
  { host: 'ivd.gib.gov.tr', purpose: 'Vergi levhası: İnteraktif Vergi Dairesi girişi' },
  { host: 'dijital.gib.gov.tr', purpose: 'Vergi levhası: Dijital Vergi Dairesi girişi' },
  { host: 'intvrg.gib.gov.tr', purpose: 'Vergi levhası: İnteraktif Vergi Dairesi sayfaları' },
  { host: 'giris.turkiye.gov.tr', purpose: 'Vergi levhası: e-Devlet girişi' },
  { host: 'www.turkiye.gov.tr', purpose: 'Vergi levhası: e-Devlet sayfası' },
];

/** Every host that the program may talk to. "www" and the bare name are two hosts. */
export const NETWORK_ALLOWLIST: readonly AllowedHost[] = [
  { host: 'www.tcmb.gov.tr', purpose: 'TCMB günlük kur bülteni' },
  { host: 'tcmb.gov.tr', purpose: 'TCMB günlük kur bülteni' },
  { host: 'api.coingecko.com', purpose: 'Kripto varlık fiyatları' },
  { host: 'www.gib.gov.tr', purpose: 'GİB vergi takvimi' },
  { host: 'gib.gov.tr', purpose: 'GİB vergi takvimi ve özelge listesi' },
  { host: 'www.mevzuat.gov.tr', purpose: 'Mevzuat deposu: konsolide metinler' },
  { host: 'www.resmigazete.gov.tr', purpose: 'Mevzuat deposu: Resmî Gazete fihristi ve sayıları' },
  ...LEVHA_PORTAL_ALANLARI,
  {
    host: MAKER_HOST,
    purpose: 'Program güncellemeleri, parola sıfırlama kodları ve yasal parametre paketleri',
  },
  { host: 'github.com', purpose: 'go-sqlcmd aracının sürüm dosyası' },
  { host: 'objects.githubusercontent.com', purpose: 'go-sqlcmd indirme yönlendirmesi' },
  { host: 'release-assets.githubusercontent.com', purpose: 'go-sqlcmd indirme yönlendirmesi' },
  { host: 'download.microsoft.com', purpose: 'SQL Server Express LocalDB kurulum dosyası' },
];

const allowedHosts = new Set(NETWORK_ALLOWLIST.map(({ host }) => host));

const REDIRECT_STATUSES = [301, 302, 303, 307, 308];
const MAX_REDIRECTS = 5;

export class NetworkNotAllowedError extends Error {
  override readonly name = 'NetworkNotAllowedError';
  readonly kullaniciyaGosterilir = true;

  constructor(url: string) {
    super(`Bu adrese bağlantı izin listesinde olmadığı için yapılmadı: ${url}`);
  }
}

/** `host` holds the port too, so that only the standard one passes. */
export function isAllowedExternalUrl(address: string): boolean {
  const url = URL.parse(address);
  return url?.protocol === 'https:' && allowedHosts.has(url.host);
}

/** The platform's HTTP request, for hosts of the list only; a redirect is followed no further than they reach. */
export async function allowedFetch(
  address: string,
  options: RequestInit = {},
  fetchImpl: typeof fetch = trustingFetch,
): Promise<Response> {
  let url = address;
  for (let redirects = 0; ; redirects++) {
    if (!isAllowedExternalUrl(url)) throw new NetworkNotAllowedError(url);
    const response = await fetchImpl(url, { ...options, redirect: 'manual' });
    const target = REDIRECT_STATUSES.includes(response.status) && response.headers.get('Location');
    // A body is sent to the address it was meant for, and to no other.
    if (!target || options.body || redirects === MAX_REDIRECTS) return response;
    await response.body?.cancel();
    url = new URL(target, url).href;
  }
}
