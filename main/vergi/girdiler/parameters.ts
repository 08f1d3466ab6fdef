/*
 * Gathers the legal parameters that a tax tool needs and tells how each of them stands on a given
 * date. The set pairs the stored versions with built-in start values for the two incentive tools,
 * and the status list resolves each code against the stored versions first, then against those
 * start values.
 */
import { USER_ENTERED_PARAMETERS } from '#shared/parametre/seeds/user-entered.ts';
import { askedOf } from '#shared/parametre/uses.ts';
import { resolveParameter } from '#shared/parametre/versions.ts';
import type { VergiParametreSeti } from '#shared/vergi/hesap/reader.ts';
import { VERGI_PARAMETRE_KODLARI } from '#shared/vergi/parameter-codes.ts';
import { INCENTIVE_LEGAL_PARAMETERS } from '#shared/vergi/tesvik/start-values.ts';
import type { VergiAraci } from '#shared/vergi/tools.ts';
import type { Db } from '../../db/connection.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { toEngineRow } from '../../parametre/parameter-set.ts';

/** What the ledger holds of a tool's codes. Only the incentives have values to fall back on. */
export const vergiParametreSeti = (db: Db, arac: VergiAraci): VergiParametreSeti => ({
  defter: listLegalParameterVersions(db, { codes: VERGI_PARAMETRE_KODLARI[arac] }).map(toEngineRow),
  ...((arac === 'tesvik' || arac === 'indirimliKv') && { baslangic: INCENTIVE_LEGAL_PARAMETERS }),
});

export function parametreDurumu(db: Db, arac: VergiAraci, date: string) {
  const { defter, baslangic } = vergiParametreSeti(db, arac);
  return VERGI_PARAMETRE_KODLARI[arac].map((code) => {
    const stored = resolveParameter(defter, code, date);
    const version = stored ?? resolveParameter(baslangic, code, date);
    const { status, ...asked } = askedOf(code, version);
    // A start value counts as such only when no stored version applies on the date; otherwise the
    // status comes from askedOf.
    const durum = version && !stored ? ('baslangic' as const) : status;
    // Without a version for the date, a named version of another date still lends its name.
    const named = version ?? defter.find((one) => one.code === code && one.name);
    return { ...asked, name: named?.name ?? USER_ENTERED_PARAMETERS[code]?.[0] ?? null, durum };
  });
}
