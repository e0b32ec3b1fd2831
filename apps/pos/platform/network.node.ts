import { WebSocket } from 'ws';
import type { Fetch, SocketClass } from './network';
import { loadingProcess } from './testing/appProcess';

const { hardware, isAlive, onKill, whileAlive } = loadingProcess();

export const deviceFetch: Fetch = (url, init) => whileAlive(() => hardware.request(url, init));

class CuttableSocket extends WebSocket {
  constructor(url: string, protocols?: string | string[]) {
    super(url, protocols);
    const drop = () => this.terminate();
    const dropIfCut = () => (!isAlive() || !hardware.online.get()) && drop();
    const subscriptions = [
      onKill(drop),
      hardware.dropSockets.add(drop),
      hardware.deafenSockets.add(() => this.pause()),
      hardware.online.subscribe(dropIfCut),
    ];
    this.on('error', () => {});
    this.on('close', () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    });
    queueMicrotask(dropIfCut);
  }
}

export const DeviceSocket = CuttableSocket as unknown as SocketClass;
