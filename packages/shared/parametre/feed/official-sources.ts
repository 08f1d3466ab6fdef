/**
 * Decides whether an address belongs to a listed official body, and names that body. The host is
 * taken from the address, put in lower case and compared with the domains, so a listed domain also
 * covers its subdomains.
 */
const INSTITUTIONS: Readonly<Record<string, string>> = {
  'mevzuat.gov.tr': 'Mevzuat Bilgi Sistemi',
  'resmigazete.gov.tr': 'Resmî Gazete',
  'gib.gov.tr': 'Gelir İdaresi Başkanlığı',
  'hmb.gov.tr': 'Hazine ve Maliye Bakanlığı',
  'sgk.gov.tr': 'Sosyal Güvenlik Kurumu',
  'csgb.gov.tr': 'Çalışma ve Sosyal Güvenlik Bakanlığı',
  'sanayi.gov.tr': 'Sanayi ve Teknoloji Bakanlığı',
  'ticaret.gov.tr': 'Ticaret Bakanlığı',
  'tcmb.gov.tr': 'Türkiye Cumhuriyet Merkez Bankası',
  'tuik.gov.tr': 'Türkiye İstatistik Kurumu',
};

/**
 * The host has to be followed by a slash, a question mark, a hash or the end. An address with a
 * port or a user name therefore gives no host, and so no institution.
 */
const HTTPS_HOST = /^https:\/\/([a-z0-9.-]+)(?:[/?#]|$)/i;

/** The official body to which an HTTPS address belongs; the program opens no other. */
export function officialSourceOf(address: string): { institution: string } | null {
  const host = HTTPS_HOST.exec(address)?.[1]?.toLowerCase();
  const found = Object.entries(INSTITUTIONS).find(
    ([domain]) => host === domain || host?.endsWith(`.${domain}`),
  );
  return found ? { institution: found[1] } : null;
}
