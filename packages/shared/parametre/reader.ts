import { meets } from '../dates/span.ts';
import type { Decimal } from '../money/decimal.ts';
import { type SourceRef, src } from '../money/source-ref.ts';
import { formatDateTR } from '../text/dates.ts';
import {
  type MissingParameter,
  type ParameterUse,
  type ParameterUseSummary,
  sortedMissing,
  sortedUses,
  useOf,
} from './uses.ts';
import {
  type ParameterRef,
  type ParameterSet,
  type ParameterVersion,
  parameterDecimal,
  parameterSource,
  paramRef,
  resolveParameter,
} from './versions.ts';

/** What one calculation asks for its legal values; it remembers what was used and what was missed. */
export class ParameterReader {
  readonly #set: ParameterSet;
  /** A payroll asks for the same code and day once for each employee. */
  readonly #resolved = new Map<string, ParameterVersion | null>();
  readonly #uses = new Map<string, ParameterVersion>();
  readonly #missing = new Map<string, MissingParameter>();
  readonly #refs = new Map<string, ParameterRef>();
  readonly #asOf: string | undefined;

  /** Without `asOf` every question names its own day. */
  constructor(set: ParameterSet | null | undefined, asOf?: string) {
    this.#set = set ?? [];
    this.#asOf = asOf;
  }

  version(code: string, asOf = this.#day()): ParameterVersion | null {
    const version = this.#resolve(code, asOf);
    this.#refs.set(code, paramRef(version, code));
    if (version) this.markUsed(version);
    else this.#markMissing(code, asOf);
    return version;
  }

  /** A version that holds no number is both used and missing: it was found, but can't be applied. */
  decimal(code: string, asOf = this.#day()): Decimal | null {
    const value = parameterDecimal(this.version(code, asOf));
    if (!value) this.#markMissing(code, asOf);
    return value;
  }

  text(code: string, asOf = this.#day()): string | null {
    return this.version(code, asOf)?.value ?? null;
  }

  /** The versions that touch the closed range, oldest first. The caller marks those that it applies. */
  versionsBetween(code: string, from: string, to: string): ParameterVersion[] {
    return this.#set
      .filter(
        (version) =>
          version.code === code &&
          version.status !== 'PASIF' &&
          meets({ from: version.validFrom, to: version.validTo }, { from, to }),
      )
      .sort((a, b) => a.validFrom.localeCompare(b.validFrom));
  }

  markUsed(version: ParameterVersion): void {
    this.#uses.set(`${version.code} ${version.validFrom}`, version);
  }

  /** The code as the source of a figure; records nothing. */
  source(code: string, asOf: string): SourceRef {
    const version = this.#resolve(code, asOf);
    if (!version) return src('parametre', code, `${code} (defterde yok)`, { table: 'legal_parameters' });
    const since = formatDateTR(version.validFrom);
    return parameterSource(version, `${version.name ?? code} (${code}, ${since} yürürlüklü sürüm)`);
  }

  /** Every code that was asked for, found or not, in the order of the questions. */
  refs(): ParameterRef[] {
    return [...this.#refs.values()];
  }

  uses(): ParameterUse[] {
    return sortedUses([...this.#uses.values()].map(useOf));
  }

  missing(): MissingParameter[] {
    return sortedMissing(this.#missing.values());
  }

  missingCodes(): string[] {
    return [...new Set(this.missing().map(({ code }) => code))];
  }

  unverified(): boolean {
    return [...this.#uses.values()].some(({ status }) => status !== 'ONAYLI');
  }

  /** The parameter part of the calculation's result. */
  summary(): ParameterUseSummary {
    return { parameters: this.uses(), missingParameters: this.missing(), unverified: this.unverified() };
  }

  #day(): string {
    if (!this.#asOf) throw new Error('Parametrenin hangi gün için okunacağı belirtilmedi.');
    return this.#asOf;
  }

  #resolve(code: string, asOf: string): ParameterVersion | null {
    const key = `${code} ${asOf}`;
    const known = this.#resolved.get(key);
    if (known !== undefined) return known;
    const version = resolveParameter(this.#set, code, asOf);
    this.#resolved.set(key, version);
    return version;
  }

  #markMissing(code: string, asOf: string): void {
    this.#missing.set(`${code} ${asOf}`, { code, asOf });
  }
}
