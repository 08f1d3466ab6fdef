/*
 * Compares a company's runs with the drafts of one period and, when newerDraft finds one, offers
 * to analyse it. Both reads feed that comparison, while the reanalysis hook supplies the busy
 * flag, the start action and a panel. That panel is rendered with or without the notice.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { newerDraft } from '#shared/analiz/newer-draft.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useReanalysis } from '../jobs/use-reanalysis.tsx';

interface Props {
  companyId: string;
  periodId: string;
  /** Offers the first analysis too, for a period that has none. */
  analizYoksaBaslat?: boolean;
}

/** Says that a period's analysis is older than its trial balance, and renews it. */
export function YeniMizanRozeti({ companyId, periodId, analizYoksaBaslat = false }: Props) {
  // Other modules' screens show runs, too.
  const enabled = usePermission().canModule('analiz');
  // Covers all periods of the company; the period is picked out below.
  const runs = useApiQuery('analiz.calistirmalar', { companyId }, { enabled });
  const drafts = useApiQuery('analizYukleme.liste', { companyId, periodId }, { enabled });
  const { busy, start, panel } = useReanalysis();
  // Stays undefined until the runs have arrived, so a period isn't called unanalysed while they
  // load. Drafts that haven't arrived count as an empty list.
  const draft = runs.data && newerDraft(drafts.data ?? [], runs.data, periodId);
  const analysed = runs.data?.some((run) => run.periodId === periodId) ?? false;
  // A period without a run is passed over unless the caller asked for the first analysis, too.
  if (!draft || (!analysed && !analizYoksaBaslat)) return panel;
  return (
    <>
      <Notice tone="warning">
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <span>
            {analysed
              ? `Dönemde bu analizin dayandığından daha yeni bir mizan var (${formatDateTime(draft.createdAt)}).`
              : 'Bu dönemin mizanı yüklü, analizi yok.'}
          </span>
          <ActionButton
            size="sm"
            variant="outline"
            permission="import"
            module="analiz"
            disabled={busy}
            onClick={() => void start(draft.id)}
          >
            {analysed ? 'Analizi yenile' : 'Analizi başlat'}
          </ActionButton>
        </div>
      </Notice>
      {panel}
    </>
  );
}
