// The firms and years of a server, and which of them the program knows already.
import type { FirmScan, ScannedFirm } from '#shared/contracts/kaynak/toplu.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { foldName } from '#shared/kaynak/company-code.ts';
import {
  groupAccountingDatabases,
  parseAccountingDatabaseName,
} from '#shared/kaynak/firms/database-names.ts';
import type { AccountingProgram } from '#shared/kaynak/programs.ts';
import { formatNaceNumber } from '#shared/sirket/companies/nace.ts';
import { mayBeOneFirm } from '#shared/text/party-key.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { listDatabases } from '../sql/discovery.ts';
import type { ReadContext } from '../sql/read.ts';
import { type Address, type SqlConnectionSpec, sameServer } from '../sql/target.ts';
import { type FirmTitles, gmsTitles, zirveTitles } from './titles.ts';

/**
 * A firm as the server shows it; annotateRegistrations adds the registration once the program's
 * own companies are at hand.
 */
type Firm = Omit<ScannedFirm, 'registration'>;
export type ServerScan = Omit<FirmScan, 'firms'> & { firms: Firm[] };

const NOTES = {
  zirve: 'Firma unvanları firmanın yıl bağımsız veri tabanından okundu (doğrulanmalı).',
  gms: 'Firma unvanları GMS.NET ortak veri tabanındaki firma tablosundan okundu (doğrulanmalı).',
  gmsNames:
    'GMS.NET veri tabanı adlandırması doğrulanmalıdır; firma ve yıl veri tabanı adından çözüldü. Eşleşmeyen veri tabanları tek satır olarak listelenir.',
};

/**
 * Lists the databases, groups them into firms by their names and then looks for titles. Only the
 * titles may fail: an error while listing ends the scan.
 */
export async function scanFirms(
  read: ReadContext,
  spec: SqlConnectionSpec,
  program: AccountingProgram | null,
  logger: Logger,
): Promise<ServerScan> {
  const started = performance.now();
  const names = await listDatabases(read, spec);
  const databases = names.map((name) => parseAccountingDatabaseName(name, program));
  const { firms, unavailable } = groupAccountingDatabases(databases);
  const notes: string[] = [];
  // Stays empty if the reading below fails, and every firm then gets a null title and origin.
  let titles: FirmTitles = new Map();
  try {
    // An unknown program is tried as Zirve too, while any other known program gets no titles.
    if (program === 'gms') titles = await gmsTitles(read, spec, names);
    else if (!program || program === 'zirve') titles = await zirveTitles(read, spec, firms);
  } catch (error) {
    const cause = kullaniciIletisi(
      error,
      'Kaynak veri tabanına erişilemedi; ayrıntı günlük dosyasına yazıldı.',
      {
        gunluk: (line) => logger.error(line),
        baglam: 'Firma unvanı okuma',
      },
    );
    // The failure becomes a note beside the firms, which remain usable by their codes.
    notes.push(`Firma unvanları okunamadı; firma kodu kullanılır. ${cause}`);
  }
  if (titles.size) notes.push(program === 'gms' ? NOTES.gms : NOTES.zirve);
  // Added whether or not titles were read, since it concerns how the names were parsed.
  if (program === 'gms') notes.push(NOTES.gmsNames);
  return {
    databases,
    firms: firms.map((firm) => {
      const { title = null, origin = null, nace } = titles.get(firm.key) ?? {};
      const code = nace && formatNaceNumber(nace.raw);
      // A nace whose raw value gives no code is dropped as a whole.
      return { ...firm, title, titleOrigin: origin, nace: nace && code ? { code, ...nace } : null };
    }),
    unavailable,
    notes,
    durationMs: Math.round(performance.now() - started),
  };
}

/**
 * Tells for each firm which of its databases are already read by a source and which company it
 * most likely is. It only compares the lists it is given.
 */
export function annotateRegistrations(
  firms: readonly Firm[],
  /** Archived ones too. */
  companies: readonly Pick<CompanyRow, 'id' | 'code' | 'name' | 'status'>[],
  sources: readonly DataSourceRow[],
  server: Address,
): ScannedFirm[] {
  // A copy of a database, or one of the same name on another server, doesn't make a firm
  // connected.
  const here = sources.filter((source) => source.accessMode === 'canli' && sameServer(source, server));
  // Upper case on both sides makes the names match whatever their case. If two sources read one
  // database, the later in the list gives the company.
  const readers = new Map(
    here.map(({ databaseName, companyId }) => [databaseName?.toUpperCase(), companyId]),
  );
  const known = companies.map((company) => ({
    ...company,
    codeKey: foldName(company.code),
    nameKey: foldName(company.name),
  }));
  return firms.map((firm) => {
    const connectedDatabases = firm.years
      .map(({ database }) => database)
      .filter((name) => readers.has(name.toUpperCase()));
    // A missing title folds to an empty text, which the matching below rules out, so that it can't
    // fit a company whose name also folds to nothing.
    const [code, title] = [foldName(firm.code), foldName(firm.title ?? '')];
    const connectedTo = connectedDatabases.map((name) => readers.get(name.toUpperCase()));
    const matchBy = (by: 'kaynak' | 'kod' | 'unvan', fits: (company: (typeof known)[number]) => boolean) =>
      known.filter(fits).map((company) => ({ by, ...company }));
    // Takes the first company that isn't archived, and an archived one only if there is no other.
    // So an active company with the same title comes before an archived one that is connected,
    // while among active ones the connected comes first. A match by code is tried only when both
    // of these find nothing.
    const inUse = (found: ReturnType<typeof matchBy>) =>
      found.find(({ status }) => status !== 'arsiv') ?? found[0];
    // Codes are short: another company may bear the one that the firm has in its program.
    const match =
      inUse([
        ...matchBy('kaynak', ({ id }) => connectedTo.includes(id)),
        ...matchBy('unvan', ({ nameKey }) => title !== '' && nameKey === title),
      ]) ??
      inUse(
        matchBy(
          'kod',
          ({ codeKey, nameKey, name, status }) =>
            code !== '' &&
            [codeKey, nameKey].includes(code) &&
            (!firm.title || (status !== 'arsiv' && mayBeOneFirm(firm.title, name))),
        ),
      );
    // Also used for a partly connected firm: with two of three years connected and a company
    // found, the status is 'sirket_var'. It becomes 'eklendi' only when the third is connected
    // too.
    const unconnected = match ? 'sirket_var' : 'yeni';
    const registration = {
      status: connectedDatabases.length === firm.years.length ? 'eklendi' : unconnected,
      companyId: match?.id ?? null,
      companyName: match?.name ?? null,
      companyStatus: match?.status ?? null,
      matchedBy: match?.by ?? null,
      connectedDatabases,
    } as const;
    return { ...firm, registration };
  });
}
