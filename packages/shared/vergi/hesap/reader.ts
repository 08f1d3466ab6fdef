import { addDays } from '../../dates/iso-date.ts';
import type { Decimal } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterUse } from '../../parametre/uses.ts';
import {
  type ParameterSet,
  type ParameterVersion,
  parameterDecimal,
  resolveParameter,
} from '../../parametre/versions.ts';
import { type WarningLimit, warningLimit } from '../../parametre/warning-limit.ts';
import { formatDateTR } from '../../text/dates.ts';
import { compareText } from '../../text/folding.ts';

export interface VergiParametreSeti {
  defter: ParameterSet;
  /** The incentives' built-in start values; one counts only where the ledger has none. */
  baslangic?: ParameterSet;
}

export interface ParametreOkumasi<Value = Decimal> {
  value: Value;
  source: SourceRef;
  parameter: ParameterVersion;
}

export interface EksikParametre {
  code: string;
  label: string;
  note: string;
}

export type KullanilanParametre = ParameterUse & { source?: 'baslangic' };

/** The legal values of one tax calculation, at its date unless a call names another. */
export class ParametreOkuyucu {
  readonly #set: Required<VergiParametreSeti>;
  readonly #asOf: string;
  readonly #ledger: ParameterReader;
  readonly #start: ParameterReader;
  readonly #missing = new Map<string, EksikParametre>();
  readonly #codes: readonly string[] | undefined;

  /** `codes` are those that the set was read for: any other would seem to be missing in the ledger. */
  constructor({ defter, baslangic = [] }: VergiParametreSeti, asOf: string, codes?: readonly string[]) {
    this.#codes = codes;
    this.#set = { defter, baslangic };
    this.#asOf = asOf;
    this.#ledger = new ParameterReader(defter);
    this.#start = new ParameterReader(baslangic);
  }

  sayi(code: string, label: string, date = this.#asOf): ParametreOkumasi | null {
    const found = this.bul(code, date);
    const value = parameterDecimal(found?.parameter);
    if (found && !value) {
      this.bicimHatasi(code, label, date);
      return null;
    }
    const reading = this.metin(code, label, date);
    return reading && value && { ...reading, value };
  }

  metin(code: string, label: string, date = this.#asOf): ParametreOkumasi<string> | null {
    this.#assertKnown(code);
    const reader = resolveParameter(this.#set.defter, code, date) ? this.#ledger : this.#start;
    const parameter = reader.version(code, date);
    if (parameter) return { value: parameter.value, source: reader.source(code, date), parameter };
    this.#lacks(
      code,
      label,
      `için ${formatDateTR(date)} tarihinde yürürlükte bir değer yok. Parametreler'e ekleyin.`,
    );
    return null;
  }

  /** Only looks: the version counts neither as used nor as missing. */
  bul(code: string, date = this.#asOf): { parameter: ParameterVersion } | null {
    this.#assertKnown(code);
    const parameter =
      resolveParameter(this.#set.defter, code, date) ?? resolveParameter(this.#set.baslangic, code, date);
    return parameter && { parameter };
  }

  /** For a warning only: while the day's own limit isn't known, the last known one. */
  uyariSiniri(code: string, label: string, date = this.#asOf): WarningLimit | null {
    const own = this.bul(code, date) && this.sayi(code, label, date);
    return own ? { value: own.value, remark: null } : warningLimit(this.#set.defter, code, date);
  }

  /** The days after `from` and before `next` on which another version of the code may take over. */
  degisimGunleri(code: string, from: string, next: string): string[] {
    const days = this.#ledger
      .versionsBetween(code, from, next)
      .flatMap(({ validFrom, validTo }) => (validTo ? [validFrom, addDays(validTo, 1)] : [validFrom]));
    return [...new Set(days)].filter((day) => day > from && day < next).sort();
  }

  /** The rule had not come into force yet, as against a value that the ledger lacks. */
  yururlukOncesi(code: string, date = this.#asOf): boolean {
    const first = this.#firstDay(code);
    return first !== undefined && first > date;
  }
  /** The day, or the first one from which the ledger knows the code. */
  bilinenGun(code: string, date: string): string {
    const first = this.#firstDay(code);
    return first && first > date ? first : date;
  }

  bicimHatasi(code: string, label: string, date = this.#asOf): void {
    this.#lacks(
      code,
      label,
      `için ${formatDateTR(date)} tarihindeki değer kullanılamıyor. Parametreler'de düzeltin.`,
    );
  }

  eksikListesi(): EksikParametre[] {
    return [...this.#missing.values()].sort((a, b) => compareText(a.code, b.code));
  }

  kullanilanlar(): KullanilanParametre[] {
    const started = this.#start
      .uses()
      .map((use): KullanilanParametre => ({ ...use, status: 'DOGRULANMALI', source: 'baslangic' }));
    return [...this.#ledger.uses(), ...started].sort(
      (a, b) => compareText(a.code, b.code) || compareText(a.validFrom, b.validFrom),
    );
  }

  #firstDay(code: string): string | undefined {
    this.#assertKnown(code);
    return this.#set.defter
      .filter((version) => version.code === code && version.status !== 'PASIF')
      .map(({ validFrom }) => validFrom)
      .sort()[0];
  }

  #assertKnown(code: string): void {
    if (this.#codes && !this.#codes.includes(code))
      throw new Error(`Vergi aracının parametre listesinde olmayan bir kod okundu: ${code}`);
  }

  #lacks(code: string, label: string, what: string): void {
    if (!this.#missing.has(code)) this.#missing.set(code, { code, label, note: `${label}: ${code} ${what}` });
  }
}
