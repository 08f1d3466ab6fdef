/*
 * Reads a folder of tax plates and takes the matched rows through an approval. The job yields a
 * table with a session id, that table goes into usePlateApproval, and what is drawn depends on the
 * approval's rows and outcome. A new reading replaces the table and starts the approval over.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { call } from '../../../app/api/call.ts';
import { ApprovalOutcome, ApproveButton } from '../../levha/approval-step.tsx';
import { PlateRows } from '../../levha/plate-rows.tsx';
import { usePlateApproval } from '../../levha/use-plate-approval.ts';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { ZirveDegerlendirmeKutusu } from '../zirve-degerlendirme-kutusu.tsx';

/**
 * Narrows `oturum` to a string, so a table in the state has a session to approve.
 */
type Table = OperationOutput<'zirveKls.levhaKlasoruOku'> & { oturum: string };

/** A folder of tax plates, matched to the companies and to the firms of a scanned program folder. */
export function ZirveLevhaPaneli({ scanId }: { scanId: string }) {
  const job = useKaynakJob();
  const [table, setTable] = useState<Table>();
  const approval = usePlateApproval(table);

  async function oku() {
    const read = await job.run('zk-levha', (jobId) => call('zirveKls.levhaKlasoruOku', { scanId, jobId }));
    // Without a session there is nothing to approve, so the former table and its approval stay.
    if (!read.oturum) return;
    // `oturum` is written out again because the check above narrows only that property, not the
    // type of `read` as a whole.
    setTable({ ...read, oturum: read.oturum });
    // An approval state belongs to one table and must not carry over to the new one.
    approval.startOver();
  }

  // Once there is an outcome, it takes the place of the approve button, and the assessment box
  // goes away.
  return (
    <Card
      title="Vergi levhalarından NACE kodu"
      description="Levhalar vergi numarasıyla şirketlere eşlenir; onaylamadığınız hiçbir şey yazılmaz."
      className="*:min-w-0"
      actions={
        <ActionButton
          permission="import"
          module="analiz"
          variant="outline"
          disabled={job.active || approval.busy}
          onClick={() => oku().catch(notifyError)}
        >
          Levha klasörünü seç
        </ActionButton>
      }
    >
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="Levhalar okunuyor" />
      {table && !approval.onay && <ZirveDegerlendirmeKutusu degerlendirme={table.degerlendirme} />}
      {approval.rows.length > 0 && (
        <>
          <PlateRows approval={approval} />
          {approval.onay ? (
            <ApprovalOutcome onay={approval.onay} />
          ) : (
            <div className="justify-self-end">
              <ApproveButton approval={approval} />
            </div>
          )}
        </>
      )}
    </Card>
  );
}
