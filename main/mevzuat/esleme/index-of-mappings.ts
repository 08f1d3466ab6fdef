// What a scan for impacts looks things up in; built once for each scan.
import { belgeAnahtari } from '#shared/mevzuat/esleme/esleme.ts';
import { kodlariGenislet, type ParametreDefteri } from '#shared/mevzuat/esleme/hedefler.ts';
import type { Db } from '../../db/connection.ts';
import { listMevzuatEtkiAnahtarlari } from '../../db/stores/mevzuat/impacts.ts';
import { listMevzuatEslemeleri, type MevzuatEslemesi } from '../../db/stores/mevzuat/mappings.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';

/** Names and bases are those of a code's earliest version in use; of a code without one, of its newest. */
export function parametreDefteriOku(db: Db): ParametreDefteri {
  const adlar = new Map<string, string>();
  const dayanaklar = new Map<string, string>();
  for (const { code, name, basis, status } of listLegalParameterVersions(db)) {
    if (status === 'pasif' && adlar.has(code)) continue;
    adlar.set(code, name);
    dayanaklar.set(code, basis);
  }
  return { kodlar: [...adlar.keys()].sort(), adlar, dayanaklar };
}

export interface EslemeIndeksi {
  /** The mappings in force, by document. */
  belgeye: ReadonlyMap<string, readonly MevzuatEslemesi[]>;
  defter: ParametreDefteri;
  /** The codes that an impact of the mapping is written for. */
  hedefKodlari(mapping: MevzuatEslemesi): readonly string[];
  /** Of all impacts that were ever written. */
  bilinenler: Set<string>;
}

export function eslemeIndeksiKur(db: Db): EslemeIndeksi {
  const mappings = listMevzuatEslemeleri(db, ['gecerli']);
  const defter = parametreDefteriOku(db);
  const codes = new Map<string, readonly string[]>();
  const codesOf = (target: string) => {
    const known = codes.get(target) ?? kodlariGenislet(target, defter.kodlar);
    codes.set(target, known);
    return known;
  };
  return {
    belgeye: Map.groupBy(mappings, ({ belgeTur, belgeNo }) => belgeAnahtari(belgeTur, belgeNo)),
    defter,
    hedefKodlari({ hedefTur, hedefKod }) {
      const covered = hedefTur === 'parametre' ? codesOf(hedefKod) : [];
      return covered.length ? covered : [hedefKod];
    },
    bilinenler: listMevzuatEtkiAnahtarlari(db),
  };
}
