/*
 * Gathers the state changes a version can go through, each pairing a server mutation with a dialog
 * that collects a reason. A caller starts one through its ask function with the record or ids
 * concerned, and the run callback then sends the reason along. The caller must also render the
 * returned dialogs, or asking would show nothing.
 */
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { BULK_APPROVE_CHUNK } from '#shared/contracts/parametre/defter.ts';
import type { ParameterRecord } from '#shared/parametre/parameter-record.ts';
import { goingOnWhenLocked } from '../../../app/api/call.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { validityText, valueText } from './columns.tsx';

/**
 * Name, value and validity in one sentence, so the user can tell apart versions that share a code
 * before confirming.
 */
const described = (version: ParameterRecord) =>
  `${version.name}: ${valueText(version)}, ${validityText(version)}.`;

/** What changes a version's state; each asks for its reason first. */
export function useVersionActions() {
  const approval = useApiMutation('uyum.parametreOnayla');
  const passivation = useApiMutation('uyum.parametrePasifeAl');
  const undoing = useApiMutation('uyum.parametreDuzenlemeGeriAl');
  const returning = useApiMutation('uyum.parametreYerlesigeDon');
  const bulkApproval = useApiMutation('uyum.parametreTopluOnayla');

  const approve = useReasonAction<ParameterRecord>({
    title: ({ code }) => `${code} sürümü onaylansın mı?`,
    description: (version) => `${described(version)} Dayanak: ${version.basis}`,
    confirmLabel: 'Onayla',
    success: ({ code }) => `${code} sürümü onaylandı.`,
    // The record's version number goes with its id, as in the passivating and undoing calls below.
    run: ({ id, version }, reason) => approval.mutateAsync({ id, version, reason }),
  });
  const passivate = useReasonAction<ParameterRecord>({
    title: ({ code }) => `${code} sürümü pasife alınsın mı?`,
    description: (version) =>
      `${described(version)} Pasif sürüm hiçbir hesapta kullanılmaz ve yeniden etkinleştirilemez.`,
    confirmLabel: 'Pasife al',
    destructive: true,
    success: ({ code }) => `${code} sürümü pasife alındı.`,
    run: ({ id, version }, reason) => passivation.mutateAsync({ id, version, reason }),
  });
  const undo = useReasonAction<ParameterRecord>({
    title: ({ code }) => `${code} düzenlemesi geri alınsın mı?`,
    description: (version) => `${described(version)} O tarihlerde geçerli önceki sürüm yeniden uygulanır.`,
    confirmLabel: 'Geri al',
    success: ({ code }) => `${code} düzenlemesi geri alındı.`,
    run: ({ id, version }, reason) => undoing.mutateAsync({ id, version, reason }),
  });
  // The second type parameter is what run resolves to; success receives it after the subject and
  // can report how many edits were passivated.
  const returnToBuiltIn = useReasonAction<ParameterRecord, { code: string; passivated: number }>({
    title: ({ code }) => `${code} yerleşik değerine dönsün mü?`,
    description: () => 'Bu kodun bütün kullanıcı düzenlemeleri pasife alınır.',
    confirmLabel: 'Yerleşik değere dön',
    success: (_version, { code, passivated }) =>
      `${code}: ${passivated} düzenleme geri alındı, yerleşik değere dönüldü.`,
    // Sends only the code, because the action covers all user edits of that code and not the
    // clicked version alone.
    run: ({ code }, reason) => returning.mutateAsync({ code, reason }),
  });
  const approveAll = useReasonAction<readonly string[], { approved: number; skipped: number }>({
    title: ({ length }) => `Listedeki ${length} sürüm onaylansın mı?`,
    description: () =>
      'Her birini dayanağıyla karşılaştırdığınızı beyan edersiniz; onay adınızla kaydedilir.',
    confirmLabel: 'Hepsini onayla',
    // The skipped clause appears only when the count is above zero.
    success: (_ids, { approved, skipped }) =>
      `${approved} sürüm onaylandı${skipped ? `, ${skipped} sürüm atlandı` : ''}.`,
    run: (ids, reason) =>
      goingOnWhenLocked(async () => {
        // Created inside the callback, so each run of it counts from zero.
        const total = { approved: 0, skipped: 0 };
        // Chunks go one after another. With a chunk size of 100, 250 ids would make calls of 100,
        // 100 and 50. If a call throws, the loop ends there and no total is returned, though
        // earlier chunks have already been sent.
        for (let start = 0; start < ids.length; start += BULK_APPROVE_CHUNK) {
          const { approved, skipped } = await bulkApproval.mutateAsync({
            ids: ids.slice(start, start + BULK_APPROVE_CHUNK),
            reason,
          });
          total.approved += approved;
          // The server answers with a number for approved but a list for skipped, hence the
          // length.
          total.skipped += skipped.length;
        }
        return total;
      }),
  });

  const dialogs = (
    <>
      {approve.dialog}
      {passivate.dialog}
      {undo.dialog}
      {returnToBuiltIn.dialog}
      {approveAll.dialog}
    </>
  );
  return { approve, passivate, undo, returnToBuiltIn, approveAll, dialogs };
}
