import type { RequestOptions } from '#core/backend/http';
import { BackendService } from './backend-service';

export interface FileUploadRequest {
  /** Without the dot. */
  extension: string;
  /** Base64. */
  file_to_upload: string;
  /** Missing while the garage is being registered. */
  garage_id?: number;
}
/** A stored file; its address is the origin, "/files/" and the key. */
export interface StoredFile {
  Key: string;
}

const asText = { responseType: 'text' } as const;

export abstract class Files extends BackendService {
  /** Answers the stored picture's address. */
  uploadFilesV2(request: FileUploadRequest, options?: RequestOptions) {
    return this.ask<string>('document/image/upload', request, undefined, { ...asText, ...options });
  }
  /** The same for pictures of purchases. */
  uploadPurchaseFile(request: FileUploadRequest, options?: RequestOptions) {
    return this.ask<string>('oms/object/image/upload', request, undefined, { ...asText, ...options });
  }
  /** The first entry is the folder itself. */
  getBucketData(prefix: string) {
    return this.get<StoredFile[]>('document/image/list', { prefix });
  }
}
