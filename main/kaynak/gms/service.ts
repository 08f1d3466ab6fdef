/*
 * Answers the two GMS backup requests: listing the firms of a backup and transferring chosen
 * years. A listing is read in prepare, then each firm is set beside the company card that carries
 * its tax number. A transfer goes through stages: prepare reads the years, writeTransfer stores
 * them, and finish runs the analysis for each trial balance that came out of it.
 */
import {
  type GmsFirmView,
  type GmsTransfer,
  gmsYedekAktar,
  gmsYedekKunye,
} from '#shared/contracts/kaynak/gms-yedek.ts';
import { firmaEngeli } from '#shared/kaynak/gms/identity.ts';
import type { GmsFirmaOkumasi } from '#workers/parse/gms/read-backup.ts';
import { mizanAnalizZinciri } from '../../calistirma/runs/chain.ts';
import type { Db } from '../../db/connection.ts';
import { writingAhead } from '../../db/rows-ahead.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { companiesByTaxNo, isTransferred } from './matching.ts';
import { type Listing, readListing, readTransfer } from './read.ts';
import { writeTransfer } from './transfer.ts';

export function registerGmsYedekHandlers(runtime: KaynakRuntime): void {
  const { router } = runtime;
  router.handle(gmsYedekKunye, listFirms, { prepare: (order, ctx) => readListing(runtime, order, ctx) });
  router.handle(gmsYedekAktar, writeTransfer, {
    // The rows that writingAhead passes to readTransfer travel on inside the prepared value, which
    // is how release can reach them and let them go.
    prepare: (order, ctx) => writingAhead(ctx, (rows) => readTransfer(runtime, order, ctx, rows)),
    release: ({ rows }) => rows.release(),
    finish: (_, ctx, transfer) => analyse(runtime, ctx, transfer),
  });
}

const NO_VOUCHERS = { fisSayisi: 0, satirSayisi: 0, ilkTarih: null, sonTarih: null };

/**
 * Without detay the identity fields are null and the title falls back to the firm's own name. A
 * year without a summary shows zero vouchers. okunabilir is false both for a missing summary and
 * for one with 0 lines, and aktarildi needs a card as well as a summary.
 */
function firmView(
  db: Db,
  { firma, detay, yillar }: GmsFirmaOkumasi,
  company: CompanyRow | undefined,
): GmsFirmView {
  const { unvan = null, kimlikNo = null, kimlikTuru = null, vergiDairesi = null } = detay ?? {};
  return {
    ...firma,
    unvan: unvan ?? firma.ad,
    kimlikNo,
    kimlikTuru,
    vergiDairesi,
    kayitliSirket: company
      ? { companyId: company.id, ad: company.name, arsiv: company.status === 'arsiv' }
      : null,
    engel: firmaEngeli(detay),
    yillar: yillar.map(({ yil, ozet }) => ({
      ...yil,
      ...(ozet ?? NO_VOUCHERS),
      okunabilir: Boolean(ozet?.satirSayisi),
      aktarildi: Boolean(company && ozet && isTransferred(db, company.id, firma, yil, ozet.satirSayisi)),
    })),
  };
}

function listFirms(_: unknown, ctx: HandlerContext, listing: Listing) {
  const companies = companiesByTaxNo(ctx.db, companyIdsEvenArchived(ctx));
  const firmalar = listing.firmalar.map((one) =>
    firmView(ctx.db, one, companies.get(one.detay?.kimlikNo ?? null)),
  );
  const after = {
    firma: firmalar.length,
    yil: firmalar.flatMap(({ yillar }) => yillar).length,
    sureMs: listing.sureMs,
  };
  ctx.audit({ entityTable: 'data_sources', entityId: 'gms-yedek', after });
  return { ...listing, firmalar };
}

/** An analysis that fails undoes nothing; its answer stands beside the year. */
async function analyse({ router, deps }: KaynakRuntime, ctx: HandlerContext, transfer: GmsTransfer) {
  const { db, user } = ctx;
  // The analyses run one after another and are written into the results in place. A refused or
  // unchanged year has no mizanId, so its analiz stays null.
  for (const result of transfer.sonuclar)
    if (result.mizanId) {
      const loaded = { router, db, trialBalanceId: result.mizanId, ctx, user, clock: deps.yonetim.clock };
      result.analiz = (await mizanAnalizZinciri(loaded)) ?? null;
    }
  return transfer;
}
