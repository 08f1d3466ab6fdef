/**
 * The reason shown on buttons that need the network while it is closed.
 */
export const AG_KAPALI = 'Bu oturumda dış bağlantı kapalı; resmî sitelere bağlanılamaz.';
