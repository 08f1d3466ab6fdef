// A summary is kept with the digest of the backup that it was read from: that tells later whether it still holds.
import type { GelirGiderSonucu, KaliciBilgi } from '#shared/contracts/kaynak/gelir-gider.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { satirOf } from '#shared/kaynak/gelir-gider/rows.ts';
import {
  type GelirGiderOzeti,
  type GelirGiderOzetiDto,
  gelirGiderOzetiSchema,
} from '#shared/kaynak/gelir-gider/schema.ts';
import { defterTuruyle } from '#shared/kaynak/gelir-gider/summary.ts';
import { firstMonthOf } from '#shared/kaynak/gelir-gider/year.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import { getGelirGiderYillik, saveGelirGiderOzeti, YEAR_ROW } from '../../db/stores/kaynak/gelir-gider.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import { backupOf } from '../sources/source.ts';

type Guncellik = KaliciBilgi['guncellik'];

export interface CopyIdentity {
  backupId: string | null;
  sourceSha256: string | null;
}

/**
 * A source that is gone or has no backup gives null in both fields instead of an error, and
 * guncellikOf turns that into dogrulanamadi.
 */
export function kaynakSha(db: Db, source: DataSourceRow | undefined): CopyIdentity {
  const backup = source && backupOf(db, source);
  return { backupId: backup?.id ?? null, sourceSha256: backup?.sha256 ?? null };
}

/** Compares the digest of the copy that was read with that of the source's copy now. */
export function guncellikOf(db: Db, read: string | null, source: DataSourceRow | undefined): Guncellik {
  const now = kaynakSha(db, source).sourceSha256;
  // A missing digest on either side proves neither change nor sameness, so it gets its own answer.
  // For example, null against "ab" is dogrulanamadi, while "ab" against "cd" is guncel_degil.
  if (!read || !now) return 'dogrulanamadi';
  return read === now ? 'guncel' : 'guncel_degil';
}

/** None also for a summary that can't be read, or is of other months than the period's year: the copy is then read anew. */
export function kaliciOzetOku(
  db: Db,
  companyId: string,
  periodId: string,
): (GelirGiderSonucu & { sourceId: string }) | null {
  const row = getGelirGiderYillik(db, companyId, periodId);
  // safeParse doesn't throw: JSON that doesn't fit the schema leaves ozet undefined, and the check
  // below then returns null as if no summary had been kept.
  const ozet = gelirGiderOzetiSchema.safeParse(parseJson(row?.ozetJson ?? '')).data;
  const period = getFiscalPeriod(db, periodId);
  if (!row || !ozet || !period) return null;
  const days = companyYears(db, companyId).fiscalYearOf(period);
  // A summary that names no months is taken as the calendar year of yil: 2025 starts at 2025-01
  // and ends with the last month of the full year from there. The default of sonAy uses ilkAy, so
  // ilkAy has to be destructured first.
  const { ilkAy = `${ozet.yil}-01`, sonAy = addMonths(ilkAy, FULL_YEAR_MONTHS - 1) } = ozet;
  // Both ends must fit. A summary of 2025-01 to 2025-12 isn't returned for a period whose year
  // runs from 2024-07 to 2025-06, even though it is stored under that period.
  if (ilkAy !== firstMonthOf(days) || sonAy !== monthOf(days.endDate)) return null;
  // The source may no longer be found while its summary is still there. The figures are then shown
  // under a substitute name and with dogrulanamadi, because there is no copy to compare with.
  const source = findById({ db }, dataSources, row.dataSourceId);
  return {
    sourceId: row.dataSourceId,
    kaynakAdi: source?.name ?? 'Silinmiş kaynak',
    okunma: row.calculatedAt,
    ozet: defterTuruyle(ozet, bookTypeOfPeriod(db, companyId, periodId)),
    kalici: kaliciBilgi({
      kaynak: 'kalici_kayit',
      guncellik: guncellikOf(db, row.sourceSha256, source),
      hesaplanma: row.calculatedAt,
      kaynakSha256: row.sourceSha256,
      yazilan: null,
    }),
  };
}

/**
 * ozet and dto are two forms of one summary: the amounts in the rows come from ozet, the JSON from
 * dto. They must be made from the same reading, or the two would disagree.
 */
interface Written {
  source: DataSourceRow;
  periodId: string;
  copy: CopyIdentity;
  ozet: GelirGiderOzeti;
  dto: GelirGiderOzetiDto;
}

export function kaliciYaz(repo: RepoContext, { source, periodId, copy, ozet, dto }: Written) {
  const { companyId, id: dataSourceId } = source;
  // Twelve entries in aylar give thirteen rows, the last one for the year. The row whose ay is
  // YEAR_ROW carries the whole summary as JSON, which kaliciOzetOku reads back; the month rows
  // hold null there.
  const rows = [...ozet.aylar, ozet.yillik]
    .map(satirOf)
    .map(({ ay, gelirSatir, giderSatir, ...amounts }) => ({
      ...amounts,
      month: ay,
      gelirRows: gelirSatir,
      giderRows: giderSatir,
      ozetJson: ay === YEAR_ROW ? canonicalJson(dto) : null,
    }));
  // The spread of copy puts in the backup's id and digest as they were handed over. Looking them
  // up here instead would give those of the copy at the time of saving.
  const counts = saveGelirGiderOzeti(repo, {
    companyId,
    periodId,
    dataSourceId,
    ...copy,
    year: ozet.yil,
    rows,
  });
  // The yearly row is looked up after the save, so the id belongs to the row as it now stands.
  return { ...counts, yillikId: getGelirGiderYillik(repo.db, companyId, periodId)?.id };
}

export function kaliciBilgi(facts: Omit<KaliciBilgi, 'mesaj'>): KaliciBilgi {
  const { kaynak, guncellik } = facts;
  const time = formatDateTime(facts.hesaplanma);
  // A copy that was replaced during its reading gets the same message as an outdated stored
  // summary. Past this point the summary was freshly read and is either guncel or dogrulanamadi,
  // which is why two endings are enough below.
  if (kaynak === 'kalici_kayit' || guncellik === 'guncel_degil')
    return { ...facts, mesaj: guncellikMesaji(guncellik, time) };
  const later =
    guncellik === 'guncel'
      ? 'Kaynak dosya değişmediği sürece sonraki açılışlarda yeniden okunmaz.'
      : 'Kaynak dosyanın özeti (SHA-256) bilinmediği için sonraki açılışta değişip değişmediği doğrulanamayacak.';
  return { ...facts, mesaj: `Kopya şimdi okundu ve özet kaydedildi (${time}). ${later}` };
}

/**
 * Needs a text for each value of Guncellik, or the lookup gives undefined. It may stand below
 * kaliciBilgi because that uses it when called, after the module has loaded.
 */
const guncellikMesaji = (guncellik: Guncellik, time: string): string =>
  ({
    guncel: `Bu özet ${time} tarihinde programın kopyasından hesaplanıp kaydedildi; kaynak dosya o günden beri değişmedi, bu yüzden yeniden okunmadı.`,
    guncel_degil: `Kaynak dosya, bu özet ${time} tarihinde hesaplandıktan sonra değişti; gösterilen rakamlar güncel olmayabilir. Güncel rakamlar için “Özeti yeniden oku” düğmesine basın.`,
    dogrulanamadi: `Bu özet ${time} tarihinde kaydedildi, ancak kaynak dosyanın özeti (SHA-256) bilinmediği için değişip değişmediği doğrulanamadı. Emin olmak için “Özeti yeniden oku” düğmesine basın.`,
  })[guncellik];
