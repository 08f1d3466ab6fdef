import type { OkunanLevha } from '#shared/belge/levha/sirket-onerisi.ts';
import { type LevhaTablosu, levhaSatiri, levhaTablosu } from '#shared/belge/levha/tablo.ts';
import { toCompany } from '../companies/company.ts';
import { listCompanies } from '../db/stores/companies.ts';
import type { HandlerContext } from '../router/context.ts';
import type { Router } from '../router/router.ts';

export interface LevhaKalemi extends OkunanLevha {
  /** Empty for a downloaded plate. */
  path: string;
  /** The file of a downloaded plate, which stands nowhere on disk. */
  tampon?: Uint8Array;
  /** By which a second download of the same file is known. */
  sha256?: string;
}

/** Plates that wait for their user to confirm them; never written to disk. */
export interface LevhaOturumu {
  userId: string;
  /** Milliseconds of its beginning or of the last plate added. */
  olusturulma: number;
  kalemler: Map<string, LevhaKalemi>;
}

const tablesOfRouter = new WeakMap<Router, Map<string, LevhaOturumu>>();

export function levhaOturumlari(router: Router): Map<string, LevhaOturumu> {
  const tables = tablesOfRouter.get(router) ?? new Map<string, LevhaOturumu>();
  tablesOfRouter.set(router, tables);
  return tables;
}

/** The key of the table that a user's downloads fill. */
export const levhaOturumAnahtari = (userId: string): string => `indirilen:${userId}`;

export const levhaOturumuSayisi = (router: Router, key: string): number =>
  levhaOturumlari(router).get(key)?.kalemler.size ?? 0;

export const levhaTablodaMi = (router: Router, key: string, sha256: string): boolean =>
  [...(levhaOturumlari(router).get(key)?.kalemler.values() ?? [])].some((plate) => plate.sha256 === sha256);

/** Adds a downloaded plate to the user's table; gives its key there. */
export function levhaOturumunaEkle(
  router: Router,
  key: string,
  userId: string,
  plate: Omit<LevhaKalemi, 'path'> & { path?: string },
  time: number,
): string {
  const tables = levhaOturumlari(router);
  const present = tables.get(key);
  const kalemler = present?.userId === userId ? present.kalemler : new Map<string, LevhaKalemi>();
  let number = kalemler.size + 1;
  while (kalemler.has(`D${number}`)) number++;
  kalemler.set(`D${number}`, { path: '', ...plate });
  tables.set(key, { userId, olusturulma: time, kalemler });
  return `D${number}`;
}

/** The table's plates matched to the companies that the user may reach. */
export function levhaOturumuSonucu(
  router: Router,
  { db, scope, nowDate }: HandlerContext,
  key: string,
): LevhaTablosu {
  const companies = listCompanies(db, scope.all ? {} : { companyIds: [...scope.ids] }).map(toCompany);
  const plates = [...(levhaOturumlari(router).get(key)?.kalemler ?? [])];
  const rows = plates.map(([plateKey, plate]) => levhaSatiri(plateKey, plate, companies, nowDate));
  return levhaTablosu(rows, companies);
}
