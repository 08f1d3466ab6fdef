import type { LevhaOturumDurumu } from '#shared/contracts/belge/levha-oturum.ts';
import type { BrowsingWindowOptions, ShellPage } from '#shell/types.ts';
import type { Router } from '../../router/router.ts';
import type { LevhaIndirmeIsleyici } from './download-handler.ts';
import { EK_IZIN_YOK, type EkIzin, LEVHA_OTURUM_SINIRLAR } from './download-rules.ts';

export type LevhaReddi = LevhaOturumDurumu['reddedilen'][number];

/** The window in which a user fetches his plates, and what became of each user's downloads. */
export class LevhaOturumKaydi {
  /** The open window with its user. */
  pencere: { sayfa: ShellPage; kullaniciId: string } | null = null;
  /** Set by self-check runs only: whose plates are taken beside the portals', and what opens in a portal's place. */
  kancalar: { ekIzin?: EkIzin; pencere?: Pick<BrowsingWindowOptions, 'url' | 'show'> } = {};
  /** One for each user: a window opened anew goes on with the queue of the last one. */
  readonly isleyiciler = new Map<string, LevhaIndirmeIsleyici>();
  readonly #reddedilen = new Map<string, LevhaReddi[]>();

  ekIzin(): EkIzin {
    return this.kancalar.ekIzin ?? EK_IZIN_YOK;
  }

  /** The page of the user's open window. */
  acikSayfa(userId: string): ShellPage | null {
    const { pencere } = this;
    return pencere?.kullaniciId === userId && !pencere.sayfa.closed ? pencere.sayfa : null;
  }

  async kapat(): Promise<void> {
    const open = this.pencere;
    this.pencere = null;
    if (open && !open.sayfa.closed) await open.sayfa.close();
  }

  reddedilen(userId: string): readonly LevhaReddi[] {
    return this.#reddedilen.get(userId) ?? [];
  }

  reddet(userId: string, refusal: LevhaReddi): void {
    const latest = [refusal, ...this.reddedilen(userId)].slice(0, LEVHA_OTURUM_SINIRLAR.maxRed.value);
    this.#reddedilen.set(userId, latest);
  }

  redleriTemizle(userId: string): void {
    this.#reddedilen.delete(userId);
  }
}

const records = new WeakMap<Router, LevhaOturumKaydi>();

export function levhaOturumKaydi(router: Router): LevhaOturumKaydi {
  const record = records.get(router) ?? new LevhaOturumKaydi();
  records.set(router, record);
  return record;
}
