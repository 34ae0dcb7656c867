import type {MeshStack} from '../../platform/meshStack/types';
import {LOG} from '../../utils/log';

interface QueuedCommand {
  /** Sends it, and gives how many ms later the next command may go, if the stack has a turn for it by then. */
  run(): number | Promise<number>;
  /** It will never be sent. `reason` ends the sentence "opcode 211e4 ...". */
  cancel?(reason: string): void;
}

const STOPPED = 'is canceled: the mesh driver has stopped';

/**
 * Gives the stack one command at a time, so that it never has more than it can put on the air. A command owns the queue from its
 * start to the end of its pause; once cleared, the queue no longer listens to it.
 */
export class CommandQueue {
  private waiting: QueuedCommand[] = [];
  private owner?: QueuedCommand;
  private timer?: ReturnType<typeof setTimeout>;
  private isOpen = false;
  private leaveLine?: () => void;

  constructor(private readonly turnsOfStack: () => MeshStack['inTurn']) {}

  get length(): number {
    return this.waiting.length;
  }

  open(): void {
    this.close();
    this.isOpen = true;
  }

  close(): void {
    this.isOpen = false;
    this.clear(STOPPED);
  }

  add(command: QueuedCommand): void {
    if (!this.isOpen) {
      command.cancel?.(STOPPED);
      return;
    }
    this.waiting.push(command);
    if (!this.owner) this.next();
  }

  /** Cancels whatever waits, oldest first. What was sent already ends by itself. */
  clear(reason: string): void {
    clearTimeout(this.timer);
    this.leaveLine?.();
    this.leaveLine = undefined;
    this.owner = undefined;
    for (const command of this.waiting.splice(0)) command.cancel?.(reason);
  }

  private next(): void {
    const [command] = this.waiting;
    this.owner = command;
    if (!command) return;
    const run = () => {
      this.waiting.shift();
      void this.run(command);
    };
    const inTurn = this.turnsOfStack();
    if (inTurn) this.leaveLine = inTurn(run, false);
    else run();
  }

  private async run(command: QueuedCommand): Promise<void> {
    let pauseMs = 0;
    try {
      const pause = command.run();
      pauseMs = typeof pause === 'number' ? pause : await pause;
    } catch (error) {
      LOG.extend('MESH').error('A command could not be sent:', error);
    }
    if (this.owner === command) this.timer = setTimeout(() => this.next(), pauseMs);
  }
}
