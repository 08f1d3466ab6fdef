/*
 * Archives and restores export incentive records. The target of a request picks an entry from a
 * table, and that entry's guards may refuse the change so that no active record hangs on an
 * archived one.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { ihracDurumDegistir } from '#shared/contracts/tesvik/ihracat/operations.ts';
import type { IhracTarget } from '#shared/tesvik/ihracat/values.ts';
import { findById } from '../../db/history/save.ts';
import {
  ihracIntlProjects,
  ihracProfiles,
  ihracServiceExports,
  ihracTradeSupports,
  ihracTradeUsages,
} from '../../db/schema/index.ts';
import { hasActiveSuccessor, listIhracTradeUsages } from '../../db/stores/tesvik/ihracat/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { refuseIf, statusTarget } from '../girisim/status.ts';
import { checkPreviousSupport } from './records.ts';

/**
 * Typed over IhracTarget, so a new target doesn't compile until it has an entry here.
 */
const STATUS_TARGETS: Readonly<Record<IhracTarget, ReturnType<typeof statusTarget>>> = {
  'hizmet-satiri': statusTarget(ihracServiceExports),
  'ticaret-destegi': statusTarget(ihracTradeSupports, {
    archive: (support, { db }) =>
      refuseIf(
        listIhracTradeUsages(db, {
          companyIds: [support.companyId],
          statuses: ['aktif'],
          supportIds: [support.id],
        }).length > 0 || hasActiveSuccessor(db, support),
        'Bu destek dosyasına bağlı etkin kullanım kayıtları ya da onu önceki dosya olarak gösteren etkin bir dosya var; önce onları arşive alın. Geçmiş kullanım silinmez.',
      ),
    // The chain is checked again because the earlier file may have changed while this one lay in
    // the archive.
    restore: (support, ctx) => checkPreviousSupport(ctx, support),
  }),
  'ticaret-kullanimi': statusTarget(ihracTradeUsages, {
    // A support file that can't be found gives undefined, which isn't 'aktif' either, so the usage
    // stays archived.
    restore: ({ supportId }, ctx) =>
      refuseIf(
        findById(ctx, ihracTradeSupports, supportId)?.status !== 'aktif',
        'Bağlı destek dosyası arşivde; önce dosyayı yeniden etkinleştirin.',
      ),
  }),
  'uluslararasi-katilim': statusTarget(ihracIntlProjects),
  'ozel-profil': statusTarget(ihracProfiles),
};

export function setIhracStatus(change: InputOf<typeof ihracDurumDegistir>, ctx: HandlerContext) {
  STATUS_TARGETS[change.target](change, ctx);
  return { ok: true } as const;
}
