/*
 * Offers frozen copies of a record through one report button: the first copy supplies the button's
 * own parameters, and every copy becomes a choice named by its revision and date.
 */
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { AnlikGoruntu } from '#shared/contracts/tesvik/destek/reports.ts';
import { ANLIK_GORUNTU_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDate } from '#shared/text/dates.ts';

const nameOf = ({ revision, createdAt }: AnlikGoruntu) => `Sürüm ${revision}, ${formatDate(createdAt)}`;

/** Opens the report window on frozen copies, the newest first. */
export function SnapshotButton({ snapshots }: { snapshots: readonly AnlikGoruntu[] }) {
  // Nothing is sorted here, so the caller must pass the newest copy first. An empty list draws no
  // button.
  const [newest] = snapshots;
  if (!newest) return null;
  return (
    <RaporAlDugmesi
      code={ANLIK_GORUNTU_REPORT_CODE}
      params={{ kayit: newest.id }}
      baslik="Anlık görüntüyü kaydet"
      etiket="Anlık görüntüyü aç"
      yorumSecenegi={false}
      secenekler={snapshots.map((snapshot) => ({
        code: ANLIK_GORUNTU_REPORT_CODE,
        baslik: nameOf(snapshot),
        params: { kayit: snapshot.id },
        yorumSecenegi: false,
        ...(snapshot.reason && { aciklama: snapshot.reason }),
      }))}
    />
  );
}
