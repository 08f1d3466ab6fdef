/*
 * Renders what a user should know about a missing tool before it is downloaded: purpose, source
 * address, size, version, admin rights, checksum and licence. The install dialog and the tools
 * panel both show it, so they tell the same facts.
 */
import { isPinned } from '#shared/contracts/kaynak/araclar.ts';
import type { MissingTool } from './missing-tools.ts';

/**
 * Breaks anywhere, since a URL or a hex checksum has no spaces to wrap at, and stays selectable
 * for copying.
 */
const Address = ({ children }: { children: string }) => (
  <span className="wrap-anywhere select-text font-mono text-xs">{children}</span>
);

/**
 * A row that isn't pinned has no download to describe, so it gets just the advice to install by
 * hand.
 */
export function KaynakAyrinti({ row }: { row: MissingTool }) {
  if (!isPinned(row))
    return (
      <p className="text-sm text-warning">
        Bu Zevra sürümünde doğrulanmış bir indirme adresi tanımlı değil; aracı elle kurun.
      </p>
    );
  return (
    <div className="grid gap-0.5 text-muted text-sm">
      <p>
        Kaynak adres: <Address>{row.url}</Address>
      </p>
      <p>
        Tahmini boyut: {row.sizeText} · Sürüm: {row.version}
        {row.needsAdmin ? ' · Windows yönetici izni gerekir' : ' · Yönetici izni gerekmez'}
      </p>
      <p>
        SHA-256: <Address>{row.sha256}</Address> {row.sha256Note}
      </p>
      <p>
        Lisans: {row.license} {row.licenseUrl && <Address>{row.licenseUrl}</Address>}
      </p>
    </div>
  );
}

export const KaynakSatiri = ({ row }: { row: MissingTool }) => (
  <div className="grid gap-1">
    <h3 className="font-medium">{row.title}</h3>
    <p className="text-sm">{row.purpose}</p>
    <KaynakAyrinti row={row} />
  </div>
);
