import type { z } from 'zod';
import { aktarimContracts } from './aktarim.ts';
import { analizContracts } from './analiz.ts';
import { analizBeneishContracts } from './analiz-beneish.ts';
import { analizGorunumContracts } from './analiz-gorunum.ts';
import { analizIsContracts } from './analiz-is.ts';
import { analizKapanisContracts } from './analiz-kapanis.ts';
import { analizNakitContracts } from './analiz-nakit.ts';
import { analizResmiContracts } from './analiz-resmi.ts';
import { analizYuklemeContracts } from './analiz-yukleme.ts';
import { archivingContracts } from './archiving.ts';
import { arsivContracts } from './arsiv.ts';
import { denetimContracts } from './audit-trail.ts';
import { authContracts } from './auth.ts';
import { bildirimContracts } from './bildirim.ts';
import { companyContracts } from './companies.ts';
import { companyPurgeContracts } from './company-purge.ts';
import type { ProcedureContract } from './define.ts';
import { defterContracts } from './defter.ts';
import { defterIceAktarContracts } from './defter-ice-aktar.ts';
import { degerlendirmeContracts } from './degerlendirme.ts';
import { fabrikaSifirlaContracts } from './fabrika-sifirla.ts';
import { geciciContracts } from './gecici.ts';
import { gelirGiderContracts } from './gelir-gider.ts';
import { genelbakisContracts } from './genelbakis.ts';
import { guncellemeContracts } from './guncelleme.ts';
import { ikifaktorContracts } from './ikifaktor.ts';
import { interfaceContracts } from './interface.ts';
import { islerContracts } from './isler.ts';
import { kaynakContracts } from './kaynak.ts';
import { kriptoContracts } from './kripto.ts';
import { kurContracts } from './kur.ts';
import { kurtarmaContracts } from './kurtarma.ts';
import { kurulumContracts } from './kurulum.ts';
import { levhaOturumContracts } from './levha-oturum.ts';
import { mutabakatContracts } from './mutabakat.ts';
import { oranBilgiContracts } from './oran-bilgi.ts';
import { ornekContracts } from './ornek.ts';
import { paylasimContracts } from './paylasim.ts';
import { periodContracts } from './periods.ts';
import { raporContracts } from './rapor.ts';
import { sektorContracts } from './sektor.ts';
import { sektorKiyasContracts } from './sektor-kiyas.ts';
import { systemContracts } from './system.ts';
import { userContracts } from './users.ts';
import { veriAkisiContracts } from './veri-akisi.ts';
import { veriSagligiContracts } from './veri-sagligi.ts';
import { yedekContracts } from './yedek.ts';
import { yevmiyeContracts } from './yevmiye.ts';
import { yuklemeOturumuContracts } from './yukleme-oturumu.ts';

/** Every operation of the program, group by group. The order is fixed: start-up checks walk it. */
export const allContracts = [
  ...authContracts,
  ...interfaceContracts,
  ...systemContracts,
  ...companyContracts,
  ...companyPurgeContracts,
  ...periodContracts,
  ...archivingContracts,
  ...arsivContracts,
  ...userContracts,
  ...denetimContracts,
  ...ikifaktorContracts,
  ...sektorContracts,
  ...kurtarmaContracts,
  ...genelbakisContracts,
  ...kurulumContracts,
  ...ornekContracts,
  ...veriSagligiContracts,
  ...geciciContracts,
  ...veriAkisiContracts,
  ...yedekContracts,
  ...kurContracts,
  ...guncellemeContracts,
  ...aktarimContracts,
  ...fabrikaSifirlaContracts,
  ...bildirimContracts,
  ...islerContracts,
  ...yuklemeOturumuContracts,
  ...analizYuklemeContracts,
  ...analizContracts,
  ...analizIsContracts,
  ...kriptoContracts,
  ...analizGorunumContracts,
  ...analizBeneishContracts,
  ...analizNakitContracts,
  ...analizKapanisContracts,
  ...analizResmiContracts,
  ...oranBilgiContracts,
  ...sektorKiyasContracts,
  ...raporContracts,
  ...paylasimContracts,
  ...kaynakContracts,
  ...gelirGiderContracts,
  ...defterContracts,
  ...defterIceAktarContracts,
  ...yevmiyeContracts,
  ...levhaOturumContracts,
  ...degerlendirmeContracts,
  ...mutabakatContracts,
] as const;

export function buildRegistry<C extends ProcedureContract>(list: readonly C[]): Readonly<Record<string, C>> {
  const registry: Record<string, C> = {};
  for (const contract of list) {
    if (registry[contract.name]) throw new Error(`İki sözleşme aynı adı taşıyor: ${contract.name}`);
    registry[contract.name] = contract;
  }
  return registry;
}

export const contracts = buildRegistry<ProcedureContract>(allContracts);

type Contract = (typeof allContracts)[number];
type ContractByName = { [C in Contract as C['name']]: C };

export type OperationName = keyof ContractByName;
/** What a caller sends: fields with a default may be left out. */
export type OperationInput<Name extends OperationName> = z.input<ContractByName[Name]['input']>;
/** What a caller gets back. */
export type OperationOutput<Name extends OperationName> = z.output<ContractByName[Name]['output']>;
