/*
 * Derives a period's analysis from its current trial balance. Before the automatic analysis
 * starts, the trial balance, the company's status, the user's rights and the runtime are checked
 * in turn, and the first obstacle ends the attempt with a reason. Users start analyses as well, so
 * whether the standing one is out of date is judged by the period's latest run.
 */
import { latestRunRef } from '../../../db/stores/analiz/analysis-runs.ts';
import { derivedAnalysisId } from '../../../db/stores/beyanname/derivation-runs.ts';
import {
  eskiyenAnaliz,
  failed,
  MIZAN_YOK,
  otomatikAnalizBaslat,
  otomatikAnalizEngeli,
} from '../../runs/automatic.ts';
import { analizGirdiIzi } from '../../runs/input-fingerprint.ts';
import type { DerivationContext, DerivationNode, NodeOutput, PeriodBooks, RunDetail } from '../node.ts';
import { currentMizan, MIZAN_GEREKIR } from './trial-balance.ts';

export const TURETILEMEDI_KALITE_UYARISI =
  'veri kalite uyarıları var; uyarıları inceleyip gerekçeyle kabul ederek analizi elle başlatın.';

/** The quality gate answers the same until the user accepts its warnings or mends the data. */
const QUALITY_REASONS = [
  ['Veri kalite uyarıları', TURETILEMEDI_KALITE_UYARISI],
  [
    'Kritik veri hatası',
    'kritik veri hatası var; Veri Merkezi’nde hatayı düzeltin ya da dosyayı yeniden yükleyin.',
  ],
] as const;

/**
 * The reason is recognised by words within the message, so the phrases above must match the
 * wording the analysis uses. Other messages give undefined.
 */
const kaliteNedeni = (message: string) => QUALITY_REASONS.find(([words]) => message.includes(words))?.[1];

function failure({ mesaj }: { mesaj: string }): NodeOutput {
  const quality = kaliteNedeni(mesaj);
  // Other messages lose their frame: "Analiz yenilenemedi: muavin yok. Mizan korundu." becomes
  // "muavin yok." The g flag is needed to cut both ends.
  const neden = quality ?? mesaj.replace(/^Analiz yenilenemedi:\s*| Mizan korundu\.$/g, '');
  // Only a quality reason is permanent; after other failures the same input may still succeed.
  return { durum: 'basarisiz', mesaj, neden, kalici: quality !== undefined };
}

async function analyse(ctx: DerivationContext): Promise<NodeOutput> {
  const { db, company, kullanici, clock } = ctx;
  const trialBalanceId = currentMizan(ctx)?.id;
  if (!trialBalanceId) return failure(MIZAN_YOK);
  if (company.status === 'kapali')
    return failure(failed(`dönem kapalı; ${company.name} kapalı olduğu için analiz çalıştırılamaz.`));
  // Without a user there are no rights to check, so refusal is null and the program goes on.
  const refusal =
    kullanici &&
    otomatikAnalizEngeli({ db, user: kullanici.user, hasPermission: kullanici.izin }, trialBalanceId);
  if (refusal) return failure(failed(refusal));
  const runtime = ctx.runtime();
  if (!runtime) return failure(failed('analiz altyapısı hazır değil.'));
  const result = await otomatikAnalizBaslat(runtime, { trialBalanceId, user: kullanici?.user, clock });
  const { durum, mesaj, runId } = result;
  if (durum === 'basarisiz') return failure(result);
  if (durum === 'yenilendi') return { durum: 'basarili', mesaj, runId, detay: { runId } };
  // The analysis was already up to date. The detail still names a run, because eskidiMi compares
  // that id with the latest run's.
  const detay = { zatenGuncel: true, runId: derivedAnalysisId(db, company.id, ctx.period.id) };
  return { durum: 'basarili', mesaj, runId, zatenGuncel: true, detay };
}

function eskidiMi(books: PeriodBooks, derived: RunDetail | null): boolean {
  const mizan = currentMizan(books);
  // A trial balance that hasn't been analysed has no analysis that could be out of date.
  if (mizan?.status !== 'analiz_edildi') return false;
  // If the latest run is the derived one, it isn't compared with the trial balance again. With no
  // derived detail and no run at all, both ids are undefined and count as equal, which also gives
  // false.
  const isOwnRun = derived?.runId === latestRunRef(books.db, books.company.id, books.period.id)?.id;
  return !isOwnRun && eskiyenAnaliz(books, mizan);
}

export const analysisNode: DerivationNode = {
  modul: 'analiz',
  kaynak: MIZAN_GEREKIR,
  parmakIzi(books) {
    const mizan = currentMizan(books);
    return mizan ? analizGirdiIzi(books, mizan) : null;
  },
  // Users start analyses too, so that the period's latest run tells what it was made from.
  eskidiMi,
  guncelMi: (ctx, detail) => !eskidiMi(ctx, detail),
  uret: analyse,
};
