/*
 * Carries one document that the user picks from the file dialog to the flow that will open it. The
 * pick takes a sample of the file, reserves its path and proposes a type; choosing a type binds
 * the reservation to that type's flow; letting go forgets it. The three routes share one
 * reservation held in memory, and it also wraps deps.pickFile, so the bound flow's next dialog is
 * answered without asking again. A type can be chosen only while a reservation stands, since
 * binding throws otherwise.
 */
import { belgeTuruTani } from '#shared/belge/tani.ts';
import { belgeTuruAkisKimligi, tumBelgeUzantilari } from '#shared/belge/turler.ts';
import { veriBelgeBirak, veriBelgeSec, veriBelgeTurSec } from '#shared/contracts/belge/veri-belge.ts';
import type { Router } from '../../../router/router.ts';
import { ParseWorkerClient } from '../../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../../service-deps.ts';
import { requireCompany } from '../../../sirket/companies/company.ts';
import { type DosyaOrnegi, dosyaOrnegi } from './file-sample.ts';
import { DocumentReservation, onSecimiBagla } from './reservation.ts';

const DIALOG = {
  title: 'Yüklenecek belgeyi seçin',
  filters: [{ name: 'Belgeler', extensions: tumBelgeUzantilari() }],
};

type Picked = DosyaOrnegi & { path: string };

/** One document is picked first; its type, once confirmed, says which flow opens it. */
export function registerVeriBelgeHandlers(router: Router, deps: ServiceDeps): void {
  const worker = new ParseWorkerClient(deps.logger);
  const reservation = new DocumentReservation(() => router.sessionIdentity(), deps.yonetim.clock);
  // From here on deps.pickFile is the wrapped version. DIALOG names no akis, so the pick below
  // neither consumes a reservation nor makes one; the handler reserves the path itself.
  onSecimiBagla(deps, reservation);

  router.handle(
    veriBelgeSec,
    (_input, _ctx, picked: Picked | null) => {
      if (!picked) return { status: 'iptal' } as const;
      const { path, ad, uzanti, boyutBayt, ornekMetin, icerikOkundu, hareketler } = picked;
      reservation.reserve(path);
      const found = belgeTuruTani({ ad, uzanti, ornekMetin, hareketler });
      return { status: 'ok', dosyaAdi: ad, uzanti, boyutBayt, icerikOkundu, ...found } as const;
    },
    {
      async prepare({ companyId, acilan }, ctx) {
        requireCompany(ctx.db, companyId);
        // Dropped before the dialog opens, so that a cancelled pick leaves no earlier document
        // waiting for a flow.
        if (!acilan) reservation.release();
        const path = acilan ? deps.takeOpenedFile(DIALOG.filters) : await deps.pickFile(DIALOG);
        return path ? { path, ...(await dosyaOrnegi(path, worker)) } : null;
      },
    },
  );
  router.handle(veriBelgeTurSec, ({ tur }) => {
    reservation.bind(belgeTuruAkisKimligi(tur));
    return { ok: true } as const;
  });
  router.handle(veriBelgeBirak, () => {
    reservation.release();
    return { ok: true } as const;
  });
}
