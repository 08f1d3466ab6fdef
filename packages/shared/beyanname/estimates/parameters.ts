import {
  type ParameterSet,
  type ParameterVersion,
  parameterDecimal,
  resolveParameter,
} from '../../parametre/versions.ts';
import type { Mukellef } from '../../vergi/corporation-kinds.ts';
import { GECICI_VERGI_KODLARI } from '../../vergi/parameter-codes.ts';

export const TURET_PARAMETRE_KODLARI = {
  kurumlarOrani: GECICI_VERGI_KODLARI.genelOran,
  kurumlarGeciciGecisOrani: GECICI_VERGI_KODLARI.geciciGecisOrani,
  finansOrani: GECICI_VERGI_KODLARI.finansOran,
  finansGeciciGecisOrani: GECICI_VERGI_KODLARI.finansGeciciGecisOrani,
  gelirGeciciOrani: GECICI_VERGI_KODLARI.gelirOrani,
  geciciDonemSayisi: GECICI_VERGI_KODLARI.donemSayisi,
  babsHaddi: 'BA_BS_BILDIRIM_HADDI',
} as const;

/** Who pays provisional tax: banks and their like at a rate of their own. */
export type ProvisionalTaxpayer = Mukellef | 'finans';

/** A new rate may hold only for returns due from a certain day on; earlier quarters then have a rate of their own. */
export const provisionalRateOn = (
  set: ParameterSet,
  date: string,
  mukellef: ProvisionalTaxpayer = 'kurum',
): ParameterVersion | null => {
  const { gelirGeciciOrani, finansGeciciGecisOrani, finansOrani, kurumlarGeciciGecisOrani, kurumlarOrani } =
    TURET_PARAMETRE_KODLARI;
  const codes = {
    kisi: [gelirGeciciOrani],
    finans: [finansGeciciGecisOrani, finansOrani],
    kurum: [kurumlarGeciciGecisOrani, kurumlarOrani],
  }[mukellef];
  return codes.map((code) => resolveParameter(set, code, date)).find(Boolean) ?? null;
};

const FOURTH = 4;
/** The law has abolished the fourth period and brought it back. */
export const hasFourthPeriod = (set: ParameterSet, date: string): boolean =>
  parameterDecimal(resolveParameter(set, TURET_PARAMETRE_KODLARI.geciciDonemSayisi, date))?.gte(FOURTH) ??
  false;

/** Changes whenever the version does in a way that an estimate would show. */
export const parameterTrace = (version: ParameterVersion | null): string =>
  version ? `${version.code}:${version.value}@${version.validFrom}` : '-';
