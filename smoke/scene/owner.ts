import { baglamKur, OWNER } from '../set-up.ts';
import type { Scene } from './scene.ts';

/** Signs a user in in place of whoever sits at the program; false when he is refused or has to give a code. */
export async function signIn(scene: Scene, username: string, password: string): Promise<boolean> {
  scene.stage.core.sessions.end('cikis');
  const { status } = await scene.call('auth.login', { username, password });
  return status === 'ok';
}

/** For a scenario that signs out: when it ends, the owner sits before the window again. */
export function ownerReturns(scene: Scene): void {
  scene.atEnd(async () => {
    const { window, core, companyId, password } = scene.stage;
    if (!(await signIn(scene, OWNER, password))) throw new Error('Smoke sahibi yeniden giriş yapamadı.');
    await baglamKur(window, core, companyId);
  });
}
