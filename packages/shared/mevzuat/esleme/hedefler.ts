// What a mapping may point at, and the screens that show it.
import { APPLICABILITY_ROWS } from '../../uyum/applicability/applicability.ts';
import { KALEM_TANIMI } from '../../uyum/teblig49/items.ts';
import type { EslemeHedefTuru } from './adlar.ts';
import { kodEslesir } from './esleme.ts';

/** The ledger of legal values as mappings see it. */
export interface ParametreDefteri {
  /** Sorted. */
  kodlar: readonly string[];
  adlar: ReadonlyMap<string, string>;
  dayanaklar: ReadonlyMap<string, string>;
}

/** The codes of the ledger that a mapping's code covers. */
export const kodlariGenislet = (mappingCode: string, codes: readonly string[]): string[] =>
  codes.filter((code) => kodEslesir(mappingCode, code));

const PARAMETRELER = '/uyum/yasal-parametreler';
const TASDIK = '/uyum/tasdik/merkez';
const KAPSAM = '/uyum/uyum-testleri';

const tekBosluk = (text: string): string => text.replace(/\s+/g, ' ').trim();

/** The path of the screen that shows the target, with its search parameters. */
export function hedefRotasi(tur: EslemeHedefTuru, kod: string): string {
  switch (tur) {
    case 'parametre':
      return kod.endsWith('*')
        ? `${PARAMETRELER}?ara=${encodeURIComponent(kod.slice(0, -1))}`
        : `${PARAMETRELER}?kod=${encodeURIComponent(kod)}`;
    case 'teblig49':
      return TASDIK;
    case 'hesaplayici':
    case 'ekran':
      return kod;
    case 'kapsam':
      return APPLICABILITY_ROWS.find(({ label }) => tekBosluk(label) === kod)?.routes[0] ?? KAPSAM;
  }
}

/** Where a user checks the target against the changed text: a communiqué's item by its guide, the others where they stand. */
export const dogrulaRotasi = (tur: EslemeHedefTuru, kod: string): string =>
  tur === 'teblig49' ? '/uyum/tasdik/rehber' : hedefRotasi(tur, kod);

/** "AK*" would take in half of the ledger. */
const SHORTEST_PREFIX = 4;

export type CozulenHedef = { ok: true; kod: string; ad: string } | { ok: false; neden: string };

/** The target that a user typed, with its name, or why there is none. */
export function hedefiCoz(tur: EslemeHedefTuru, typed: string, defter: ParametreDefteri): CozulenHedef {
  const kod = tur === 'kapsam' ? tekBosluk(typed) : typed.trim();
  const found = (ad: string): CozulenHedef => ({ ok: true, kod, ad });
  const refused = (neden: string): CozulenHedef => ({ ok: false, neden });
  switch (tur) {
    case 'parametre': {
      if (kod.endsWith('*')) {
        const { length } = kod.length < SHORTEST_PREFIX ? [] : kodlariGenislet(kod, defter.kodlar);
        return length
          ? found(`${kod} yasal parametreleri (${length} kod)`)
          : refused('Bu önekle başlayan bir yasal parametre kodu defterde yok (ör. AKV_*).');
      }
      return defter.kodlar.includes(kod)
        ? found(defter.adlar.get(kod) ?? kod)
        : refused('Bu kod yasal parametre defterinde yok. Kodu Parametreler ekranından kopyalayın.');
    }
    case 'teblig49': {
      const item = KALEM_TANIMI.get(kod);
      return item ? found(item.ad) : refused('Bu kalem 49 No’lu Tebliğ tanımlarında yok (ör. a1, b2, u2).');
    }
    case 'hesaplayici':
    case 'ekran':
      return kod.startsWith('/')
        ? found(`${tur === 'ekran' ? 'Ekran' : 'Hesaplayıcı'}: ${kod}`)
        : refused(
            'Ekran ya da hesaplayıcı hedefi “/” ile başlayan bir yol olmalıdır (ör. /uyum/hesap/kurumlar-vergisi).',
          );
    case 'kapsam':
      return found(`Kapsam matrisi: ${kod}`);
  }
}
