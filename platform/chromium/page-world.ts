import type { CDPSession } from 'puppeteer-core';
import { messageOf } from './console-lines';
import type { PageFunctions, PageNews } from './page/protocol';

const WORLD = 'shell';

interface PageWorldOptions {
  page: CDPSession;
  mainFrame: string;
  script: string;
  onNews(news: PageNews): void;
  /** Called for each new document, which has nothing of the shell's yet. */
  onDocument(): void;
}

/** The shell's own script in the window's page, in a world that the page's scripts cannot enter. */
export class PageWorld {
  #context: string | undefined;
  #waiting: ((context: string) => void)[] = [];
  readonly #options: PageWorldOptions;

  constructor(options: PageWorldOptions) {
    this.#options = options;
  }

  async enter(): Promise<void> {
    const { page, mainFrame, script, onNews, onDocument } = this.#options;
    page.on('Runtime.executionContextCreated', ({ context: { name, uniqueId, auxData } }) => {
      if (name !== WORLD || auxData?.frameId !== mainFrame) return;
      this.#context = uniqueId;
      for (const resolve of this.#waiting.splice(0)) resolve(uniqueId);
      onDocument();
    });
    page.on('Runtime.executionContextDestroyed', ({ executionContextUniqueId }) => {
      if (executionContextUniqueId === this.#context) this.#context = undefined;
    });
    page.on('Runtime.bindingCalled', ({ payload }) => onNews(JSON.parse(payload) as PageNews));
    await page.send('Runtime.addBinding', { name: 'tellShell', executionContextName: WORLD });
    await page.send('Page.addScriptToEvaluateOnNewDocument', {
      source: `if (self === top) {${script}\n}`,
      worldName: WORLD,
      runImmediately: true,
    });
  }

  /** Calls one of the script's functions. Fails when the page goes before it has answered. */
  async call<Name extends keyof PageFunctions>(
    name: Name,
    ...args: Parameters<PageFunctions[Name]>
  ): Promise<Awaited<ReturnType<PageFunctions[Name]>>> {
    const uniqueContextId = this.#context ?? (await new Promise<string>((resolve) => this.#waiting.push(resolve)));
    const { result, exceptionDetails } = await this.#options.page.send('Runtime.evaluate', {
      expression: `shellPage.${name}(${args.map((value) => JSON.stringify(value)).join(',')})`,
      uniqueContextId,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(messageOf(exceptionDetails));
    return result.value;
  }
}
