/*
 * Shows one card per department with its opinion on the customer, and lets each be entered or
 * updated. A single query brings the opinions and a single form drawer serves all the cards; the
 * card that was clicked decides which department is written. The cards follow MUSTERI_DEPARTMENTS,
 * not the answer, so a department without an opinion still has its place.
 */
import { Card } from '#kit/fields/card.tsx';
import { todayLocal } from '#kit/fields/today.ts';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { CustomerDetail } from '#shared/contracts/musteri/customers.ts';
import { type CustomerOpinion, musteriOpinionSave } from '#shared/contracts/musteri/file-records.ts';
import {
  type Department,
  MUSTERI_DECISION_LABELS,
  MUSTERI_DEPARTMENT_LABELS,
  MUSTERI_DEPARTMENTS,
} from '#shared/musteri/dosya/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { joinFacts } from '../../common/actions.tsx';
import { DecisionBadge } from '../badges.tsx';

export function OpinionsPanel({ customer }: { customer: CustomerDetail }) {
  const list = useApiQuery('musteri.opinionList', { customerId: customer.id });
  const form = useContractForm();
  // Takes the existing opinion when there is one, otherwise undefined for a first entry. The title
  // names the department, as the form itself has no field for it.
  const edit = (department: Department, row?: CustomerOpinion) =>
    form.open({
      contract: musteriOpinionSave,
      row,
      title: `${MUSTERI_DEPARTMENT_LABELS[department]} görüşü`,
      context: customer.title,
      saved: 'Görüş kaydedildi.',
      // The department is fixed by the card, so an edit cannot move an opinion to another one.
      fixed: () => ({ customerId: customer.id, department }),
      fields: [
        {
          key: 'decision',
          label: 'Karar',
          kind: 'select',
          required: true,
          options: labelOptions(MUSTERI_DECISION_LABELS),
        },
        { key: 'score', label: 'Puan', kind: 'integer', hint: '1 ile 5 arasında; boş bırakılabilir.' },
        { key: 'at', label: 'Tarih', kind: 'date', required: true, initial: todayLocal() },
        { key: 'opinion', label: 'Görüş', kind: 'textarea', wide: true },
      ],
    });
  // Has to stay below the hooks, which React needs in the same order on each render. Without this
  // return a failed first load would leave the cards saying that no opinion had been entered,
  // though nothing is known about that.
  if (list.error) return <QueryErrorNotice error={list.error} what="Görüşler" onRetry={list.refetch} />;

  return (
    <div className="grid grid-cols-[repeat(auto-fit,minmax(14rem,1fr))] items-start gap-4">
      {MUSTERI_DEPARTMENTS.map((department) => {
        // Undefined both while loading and when the department has given none; list.isPending
        // tells the two apart in the text below. Should a department appear twice in the list, the
        // first opinion found is the one shown and edited.
        const given = list.data?.find((opinion) => opinion.department === department);
        return (
          <Card
            key={department}
            title={MUSTERI_DEPARTMENT_LABELS[department]}
            actions={
              <ActionButton
                size="sm"
                variant="outline"
                permission="edit"
                module="musteri"
                onClick={() => edit(department, given)}
              >
                {given ? 'Güncelle' : 'Görüş gir'}
              </ActionButton>
            }
          >
            {given ? (
              <div className="grid gap-2 text-sm">
                <DecisionBadge decision={given.decision} score={given.score} />
                <p className="whitespace-pre-line">{given.opinion}</p>
                <p className="text-muted text-xs">{joinFacts(formatDate(given.at), given.by)}</p>
              </div>
            ) : (
              <p className="text-muted text-sm">
                {list.isPending
                  ? 'Yükleniyor…'
                  : 'Bu departmanın görüşü henüz girilmedi. Görüş yokken karar verilmiş sayılmaz.'}
              </p>
            )}
          </Card>
        );
      })}
      {form.drawer}
    </div>
  );
}
