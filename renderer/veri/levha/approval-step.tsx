/*
 * Holds the two ends of an approval: the button that starts it and the report on what was written.
 * Both draw on the approval state of usePlateApproval and keep none themselves.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { PlateApproval } from './use-plate-approval.ts';

/** The button that writes the ticked plates' codes. */
export function ApproveButton({ approval: { secili, busy, toplamOnayla } }: { approval: PlateApproval }) {
  // A running operation is named before an empty selection; null means that the button can be
  // used.
  return (
    <ActionButton
      permission="edit"
      module="yonetim"
      disabledReason={busy ? 'İşlem sürüyor…' : secili.size ? null : 'En az bir levha seçin.'}
      onClick={toplamOnayla}
    >
      Seçilenleri onayla
    </ActionButton>
  );
}

/** What came of it. */
export function ApprovalOutcome({
  onay: { yazilan, yazilamayan },
}: {
  /**
   * Before an approval there is no outcome, so the caller has to check for one before rendering
   * this.
   */
  onay: NonNullable<PlateApproval['onay']>;
}) {
  // The heading counts plates while the list merges equal lines: two unnamed plates with the same
  // reason count as 2 but give one line.
  return (
    <div role="status" className="grid gap-2">
      <p className="font-medium">
        {yazilan ? `${yazilan} şirketin kartına NACE kodu yazıldı.` : 'Hiçbir şirketin kartı değişmedi.'}
      </p>
      {yazilamayan.length > 0 && (
        <Notice tone="warning">
          <p className="mb-1 font-medium">{yazilamayan.length} levha yazılmadı:</p>
          <BulletList
            emptyText=""
            items={[
              ...new Set(
                yazilamayan.map(({ dosyaAdi, neden }) => (dosyaAdi ? `${dosyaAdi}: ${neden}` : neden)),
              ),
            ]}
          />
        </Notice>
      )}
    </div>
  );
}
