/** Integrity, network, a silent server, a refused elevation, the installer itself. */
export type ToolFailure = 'butunluk' | 'ag' | 'zamanasimi' | 'uac' | 'kurulum';

export class ToolInstallError extends Error {
  override readonly name = 'ToolInstallError';
  readonly kullaniciyaGosterilir = true;
  readonly kind: ToolFailure;

  constructor(message: string, kind: ToolFailure) {
    super(message);
    this.kind = kind;
  }
}
