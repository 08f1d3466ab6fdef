/*
 * Lists ratios about carrying debt as links that open their information window, scoped to a
 * completed analysis run of the company when one is found. The hook picks that run, the catalogue
 * confirms which codes exist, and the card's description changes with the outcome.
 */
import { Card } from '#kit/fields/card.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { useOranKatalogu } from '../catalog.ts';
import { OranAdi } from '../oran-adi.tsx';

const BANKA_ILGILI_ORANLAR = ['DSCR', 'BORC_AKTIF', 'FAIZ_KARSILAMA', 'NET_FIN_BORC_FAVOK'];
const TITLE = 'İlgili analiz oranları';
/**
 * An unfinished sentence on purpose: the card adds one of two endings, depending on whether a run
 * was found. Changing its last words means checking both.
 */
const LEAD =
  'Borç taşıma kapasitesini Findeks ve ürün riskiyle birlikte değerlendirmek için oran adına tıklayın; pencere tanımı, olması gereken aralığı ve';

/** The company's latest run of the selected period, for a user who may see analyses. */
export function useSonCalistirma(companyId: string | null | undefined): { id: string; label: string } | null {
  const { periodId } = useAppContext();
  const enabled = usePermission().canModule('analiz') && Boolean(companyId);
  const { data } = useApiQuery('analiz.calistirmalar', { companyId: companyId ?? '' }, { enabled });
  // Takes the first match, so "latest" rests on the order in which the list arrives. Without a
  // selected period any period matches. Testing enabled again keeps data the query may still hold
  // from being used once the permission or the company is gone.
  const run =
    enabled &&
    data?.find(
      (one) => one.status === 'tamamlandi' && !one.archived && (!periodId || one.periodId === periodId),
    );
  return run ? { id: run.id, label: `${run.periodLabel} · sürüm ${run.runNo}` } : null;
}

/** The ratios of debt capacity, for the bank screens. */
export function IlgiliOranlar({ companyId }: { companyId: string | null | undefined }) {
  const catalog = useOranKatalogu();
  const run = useSonCalistirma(companyId);
  // An empty catalogue means that it is not loaded, so all the codes are shown then; once it has
  // entries, codes it does not know are dropped.
  return (
    <Card
      title={TITLE}
      description={
        run
          ? `${LEAD} son analiz çalıştırmasındaki (${run.label}) bilgiyi gösterir.`
          : `${LEAD} genel kuralları gösterir. Şirketteki değer için üst çubuktan şirket seçin ve analiz çalıştırın.`
      }
    >
      <ul aria-label={TITLE} className="flex flex-wrap gap-x-6 gap-y-2">
        {BANKA_ILGILI_ORANLAR.filter((code) => !catalog.size || catalog.has(code)).map((code) => (
          <li key={code}>
            <OranAdi code={code} runId={run?.id} companyId={companyId ?? undefined} />
          </li>
        ))}
      </ul>
    </Card>
  );
}
