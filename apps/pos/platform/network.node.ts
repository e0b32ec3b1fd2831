import { WebSocket } from 'ws';
import type { Fetch, SocketClass } from './network';
import { loadingProcess } from './testing/appProcess';

const { hardware, isAlive, onKill, whileAlive } = loadingProcess();
const unreachable = () => new TypeError('Network request failed');

export const deviceFetch: Fetch = (url, init) =>
  whileAlive(async () => {
    if (!hardware.online.get()) throw unreachable();
    const lost = hardware.answersToLose.findIndex((piece) => url.includes(piece));
    if (lost >= 0) hardware.answersToLose.splice(lost, 1);
    const response = await hardware.fetch(url, init);
    if (lost >= 0 || !hardware.online.get()) throw unreachable();
    return response;
  });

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
