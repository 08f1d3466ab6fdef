import { type ParameterSet, type ParameterVersion, resolveParameter } from '../../parametre/versions.ts';
import { GECICI_VERGI_KODLARI } from '../../vergi/parameter-codes.ts';

export const TURET_PARAMETRE_KODLARI = {
  kurumlarOrani: GECICI_VERGI_KODLARI.genelOran,
  kurumlarGeciciGecisOrani: GECICI_VERGI_KODLARI.geciciGecisOrani,
  babsHaddi: 'BA_BS_BILDIRIM_HADDI',
} as const;

/** A new rate may hold only for returns due from a certain day on; earlier quarters then have a rate of their own. */
export const provisionalRateOn = (set: ParameterSet, date: string): ParameterVersion | null =>
  resolveParameter(set, TURET_PARAMETRE_KODLARI.kurumlarGeciciGecisOrani, date) ??
  resolveParameter(set, TURET_PARAMETRE_KODLARI.kurumlarOrani, date);

/** Changes whenever the version does in a way that an estimate would show. */
export const parameterTrace = (version: ParameterVersion | null): string =>
  version ? `${version.code}:${version.value}@${version.validFrom}` : '-';
