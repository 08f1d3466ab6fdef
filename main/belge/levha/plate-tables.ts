import type { OkunanLevha } from '#shared/belge/levha/sirket-onerisi.ts';
import { type LevhaTablosu, levhaSatiri, levhaTablosu } from '#shared/belge/levha/tablo.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { toCompany } from '../../sirket/companies/company.ts';

export interface LevhaKalemi extends OkunanLevha {
  /** Empty for a downloaded plate. */
  path: string;
  /** A downloaded file, which stands nowhere on disk until its code is confirmed. */
  tampon: Uint8Array;
  /** By which a second download of the same file is known. */
  sha256?: string;
  /** The company whose card it has been written to. Such a plate has left the table; its key is never given again. */
  yazildigiSirket?: string;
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

const platesOf = (router: Router, key: string) => [...(levhaOturumlari(router).get(key)?.kalemler ?? [])];

/** The plates that wait to be confirmed, by their keys. */
export const bekleyenLevhalar = (router: Router, key: string): Map<string, LevhaKalemi> =>
  new Map(platesOf(router, key).filter(([, plate]) => !plate.yazildigiSirket));

export const levhaOturumuSayisi = (router: Router, key: string): number => bekleyenLevhalar(router, key).size;

export const levhaTablodaMi = (router: Router, key: string, sha256: string): boolean =>
  platesOf(router, key).some(([, plate]) => plate.sha256 === sha256);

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

export const companiesOfUser = ({ db, scope }: HandlerContext): Company[] =>
  listCompanies(db, { companyIds: companyIdsEvenArchived({ scope }) }).map(toCompany);

/** The table's plates matched to the companies that the user may reach. */
export function levhaOturumuSonucu(router: Router, ctx: HandlerContext, key: string): LevhaTablosu {
  const companies = companiesOfUser(ctx);
  const plates = [...bekleyenLevhalar(router, key)];
  const rows = plates.map(([plateKey, plate]) => levhaSatiri(plateKey, plate, companies, ctx.nowDate));
  const written = new Set(platesOf(router, key).map(([, plate]) => plate.yazildigiSirket));
  return levhaTablosu(
    rows,
    companies.filter(({ id }) => !written.has(id)),
  );
}
