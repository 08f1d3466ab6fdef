// What crosses namespaces: one line for each domain, in alphabetical order.
export { analiz } from './analiz.ts';
export { banka } from './banka.ts';
export { belge } from './belge.ts';
export { beyanname } from './beyanname.ts';
export { denetim } from './denetim.ts';
export { kapanis } from './kapanis.ts';
export { karar } from './karar.ts';
export { kaynak } from './kaynak.ts';
export { kur } from './kur.ts';
export { musteri } from './musteri.ts';
export { nakit } from './nakit.ts';
export { oran } from './oran.ts';
export { parametre } from './parametre.ts';
export { sirket } from './sirket.ts';
export { takvim } from './takvim.ts';
export { users } from './users.ts';
export { yonetim } from './yonetim.ts';
