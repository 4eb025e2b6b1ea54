import { HttpClient, type ClientOptions } from "./http-client.ts";

/** What all clients for one kind of resource share. Building one sends nothing. */
export abstract class ResourceClient {
  protected readonly http: HttpClient;

  constructor(options: ClientOptions) {
    this.http = new HttpClient(options);
  }

  /** Aborts what still runs. */
  close(): void {
    this.http.close();
  }
}
