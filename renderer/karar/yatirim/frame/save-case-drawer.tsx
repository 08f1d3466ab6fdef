import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import type { AnalysisDraft } from '#shared/karar/yatirim/analysis/inputs.ts';
import { YATIRIM_KIND_LABELS } from '#shared/karar/yatirim/kinds.ts';
import { fieldErrorsOf } from '../../form/convert.ts';
import { SaveDrawer } from '../../form/save-drawer.tsx';
import type { KararScope } from '../../form/scope.ts';
import type { OpenedCase } from './opened-case.ts';

const UNASSIGNED = { value: 'bagimsiz', label: 'Şirketten bağımsız dosya' };

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  /** As it was calculated, whatever the form holds now. */
  analysis: AnalysisDraft;
  opened: OpenedCase;
  scope: KararScope;
}

export function SaveCaseDrawer({ analysis, opened, scope, ...drawer }: Props) {
  const { caseData } = opened;
  const existing = caseData?.source === 'dosya' ? caseData : null;
  const save = useApiMutation('yatirim.kaydet', {
    onSuccess({ id }) {
      notifySuccess('Yatırım dosyası kaydedildi. Gerçek bir yatırım, ödeme veya bütçe kaydı oluşturulmadı.');
      drawer.onOpenChange(false);
      opened.open(id);
    },
    onError: notifyError,
  });
  const [companyId, companyName] = existing
    ? [existing.companyId, existing.companyName]
    : [scope.companyId, scope.companyLabel];
  return (
    <SaveDrawer
      {...drawer}
      title={existing ? 'Dosyayı güncelle' : 'Yatırım dosyası olarak kaydet'}
      description="Dosya karar destek kaydıdır; gerçek bir yatırım, ödeme veya bütçe oluşturmaz. Sonuç kayıt sırasında yeniden hesaplanır."
      context={existing ? `Sürüm ${existing.version} güncellenecek` : 'Yeni dosya'}
      nameLabel="Dosya adı"
      defaultName={caseData?.title ?? YATIRIM_KIND_LABELS[analysis.kind]}
      defaultNote={existing?.note ?? ''}
      shortNameMessage="Dosyaya en az 2 karakterlik bir ad verin."
      link={{
        label: 'Şirket bağlantısı',
        options: companyId
          ? [{ value: companyId, label: companyName ?? 'Şirket' }, UNASSIGNED]
          : [UNASSIGNED],
        disabled: existing !== null,
        hint: existing
          ? 'Kayıtlı dosyanın şirketi değiştirilemez.'
          : 'Halka açık şirket değerlemesi gibi işlerde dosyayı şirketten bağımsız tutabilirsiniz.',
      }}
      submitting={save.isPending}
      errors={fieldErrorsOf(save.error)}
      onSave={({ name, note, link }) =>
        save.mutate({
          title: name,
          note,
          analysis,
          companyId: link === UNASSIGNED.value ? null : link,
          sourceTrialId: existing ? existing.sourceTrialId : caseData?.id,
          ...(existing && { id: existing.id, version: existing.version }),
        })
      }
    />
  );
}
