/*
 * Shows which part this computer plays for the accounting program, from one role query that both
 * components read through the same hook. Nothing is drawn until an answer is there, and a
 * component that has nothing useful to say returns null.
 */
import { HelpBubble } from '#kit/help/help-bubble.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import {
  effectiveRole,
  mainHostOf,
  PROGRAM_ROLE_LABELS,
  type ProgramRole,
} from '#shared/kaynak/ortam/roles.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';

/**
 * Typed by the full role list, so a newly added role fails type checking until it gets a tone.
 */
export const ROLE_TONES: Readonly<Record<ProgramRole, Tone>> = {
  ana_makine: 'success',
  terminal: 'info',
  bilinmiyor: 'neutral',
};

export const useRoleDetection = () => useApiQuery('kaynak.rolTespit', {});

export function RoleLine() {
  const { data: detection } = useRoleDetection();
  // An unknown role is hidden as well, so the neutral tone is not reached from this component.
  if (!detection || effectiveRole(detection) === 'bilinmiyor') return null;
  const [role, host] = [effectiveRole(detection), mainHostOf(detection)];
  // The host part is left out when there is none, which avoids a dangling separator.
  const label = `Bu bilgisayar: ${PROGRAM_ROLE_LABELS[role]}${host ? ` · ana makine ${host}` : ''}`;
  // The evidence comes from the confirmed role when there is one, otherwise from the detection
  // itself; its first entry becomes the description.
  return (
    <div className="flex items-center gap-1">
      <StatusBadge
        label={label}
        tone={ROLE_TONES[role]}
        description={(detection.confirmed ?? detection).evidence[0]}
      />
      <HelpBubble title="Bilgisayarın rolü" helpTopic="/veri/kaynaklar">
        Rol muhasebe programının ayar dosyasından okunur (Zirve’de Ayar.ini; parola okunmaz). Terminalde SQL
        Server ana makinededir: bağlantı hatalarında kaynak ayrıntısındaki “Bağlantı tanısı” düğmesi hatanın
        ana makinede mi, terminalde mi, ağda mı olduğunu gösterir. Rolü Kurulum Sihirbazı’nın “Programı bul”
        adımında değiştirebilirsiniz.
      </HelpBubble>
    </div>
  );
}

export function BackupShareHint() {
  const { data: detection } = useRoleDetection();
  const path = detection?.zirve?.backupPath;
  // The path matters on a terminal, where the backups lie on another machine; any other role, or
  // no known path, gives no hint.
  if (!detection || !path || effectiveRole(detection) !== 'terminal') return null;
  return (
    <p className="text-muted text-sm">
      Zirve yedekleri genellikle <span className="select-text font-mono">{path}</span> klasöründedir; dosya
      seçicide bu yolu yazabilirsiniz.
    </p>
  );
}
