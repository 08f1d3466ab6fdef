/*
 * Shows how the accounting program's last trial balance compares with the company's records, and
 * lets the user edit the account codes behind the comparison. One overview query feeds the table,
 * the warnings and the form. Saving the form closes it and hands the changed source up, so the
 * owner can replace its record.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { CaprazSourceLine, CaprazWarnings, useCaprazRefresh } from '../capraz/capraz-kontrol.tsx';
import { CaprazTable } from '../capraz/capraz-table.tsx';
import { CAPRAZ_LAYOUTS } from '../capraz/layouts.ts';
import { CodeSetForm } from './code-set-form.tsx';

interface Props {
  source: DataSource;
  /**
   * Without it the panel still works; the changed source is then simply not reported.
   */
  onChanged?: ((source: DataSource) => void) | undefined;
}

/** One source's last trial balance beside the company's own records. */
export function CrossCheckPanel({ source, onChanged }: Props) {
  const { companyId, id: sourceId } = source;
  // Both ids go into the input, so another company or source gets its own overview.
  const { data: overview, error } = useApiQuery('kaynakCapraz.ozet', { companyId, sourceId });
  // The form is drawn when this is set and an overview exists, because it takes its starting texts
  // from there. The edit button is disabled under the opposite conditions.
  const [editing, setEditing] = useState(false);
  // Takes the same company and source as the query above; the two must stay in step.
  useCaprazRefresh(CAPRAZ_LAYOUTS.senkron.watch, companyId, sourceId);
  // Reached after a successful save. Cancelling just closes the form, so the owner hears nothing.
  function saved(changed: DataSource) {
    setEditing(false);
    onChanged?.(changed);
  }
  // The error notice and the overview are separate conditions, so data already held stays visible
  // beside an error. An unavailable comparison shows its reason instead of the table, while
  // warnings and the code set line remain.
  return (
    <div data-capraz="senkron">
      <Card
        title="Çapraz kontrol (muhasebe programına göre)"
        description="Son senkronun mizanından bankalar, kasa, çekler, banka kredileri ve cari hesaplar türetilir ve Zevra kayıtlarıyla karşılaştırılır. Bu bölüm kayıt oluşturmaz."
        className="*:min-w-0"
        actions={
          <ActionButton
            permission="edit"
            module="analiz"
            variant="outline"
            disabled={editing || !overview}
            onClick={() => setEditing(true)}
          >
            Kod kümelerini düzenle
          </ActionButton>
        }
      >
        {error && <Notice tone="warning">{errorMessage(error)}</Notice>}
        {overview && (
          <>
            {editing && (
              <CodeSetForm
                source={source}
                overview={overview}
                onSaved={saved}
                onCancel={() => setEditing(false)}
              />
            )}
            {overview.available ? (
              <>
                <CaprazSourceLine overview={overview} />
                <CaprazTable overview={overview} layout="senkron" />
              </>
            ) : (
              <p className="text-muted text-sm">{overview.reason}</p>
            )}
            <CaprazWarnings warnings={overview.warnings} />
            <p className="text-muted text-sm">
              Kod kümeleri: {overview.codesCustom ? 'bu kaynağa özel' : 'varsayılan (Tekdüzen Hesap Planı)'}.
              Fark görürseniz kayıtlarınızı veya programdaki fişleri kontrol edin.
            </p>
          </>
        )}
      </Card>
    </div>
  );
}
