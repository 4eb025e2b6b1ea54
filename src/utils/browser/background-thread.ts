/**
 * Asks a worker one thing after the other. It is started with the first question, and again when an
 * answer has taken too long: nothing else interrupts a worker that is lost in its work.
 */
export class BackgroundThread<Question, Answer> {
  #worker: Worker | null = null;
  #lastAnswer: Promise<unknown> = Promise.resolve();
  readonly #createWorker: () => Worker;
  readonly #timeLimitMs: number;

  constructor(createWorker: () => Worker, timeLimitMs: number) {
    this.#createWorker = createWorker;
    this.#timeLimitMs = timeLimitMs;
  }

  /** The signal gives up a question whose turn has not come. */
  ask(question: Question, signal?: AbortSignal): Promise<Answer> {
    const answer = this.#lastAnswer.then(() => {
      signal?.throwIfAborted();
      return this.#askNow(question);
    });
    // An answer can be large, and this one stays until the next.
    this.#lastAnswer = answer.then(
      () => {},
      () => {},
    );
    return answer;
  }

  async #askNow(question: Question): Promise<Answer> {
    const worker = (this.#worker ??= this.#createWorker());
    let timer: ReturnType<typeof setTimeout> | undefined;
    try {
      return await new Promise<Answer>((resolve, reject) => {
        timer = setTimeout(() => reject(new Error("The work took too long.")), this.#timeLimitMs);
        worker.onmessage = ({ data }: MessageEvent<Answer>) => resolve(data);
        worker.onerror = () => reject(new Error("The work failed."));
        worker.postMessage(question);
      });
    } catch (error) {
      worker.terminate();
      this.#worker = null;
      throw error;
    } finally {
      clearTimeout(timer);
    }
  }
}
