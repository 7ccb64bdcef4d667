import type { RequestOptions } from '#core/backend/http';
import { BackendService } from './backend-service';

export interface FileUploadRequest {
  /** Without the dot. */
  extension: string;
  /** Encoded as base64. */
  file_to_upload: string;
  /** Undefined while the garage is being registered. */
  garage_id?: number;
}
/** A stored file. Its URL is "/files/" followed by the key. */
export interface StoredFile {
  Key: string;
}

const asText = { responseType: 'text' } as const;

export abstract class Files extends BackendService {
  /** Returns the URL of the stored picture. */
  uploadFilesV2(request: FileUploadRequest, options?: RequestOptions) {
    return this.postRepeatable<string>('document/image/upload', request, undefined, { ...asText, ...options });
  }
  /** Does the same for pictures of purchases. */
  uploadPurchaseFile(request: FileUploadRequest, options?: RequestOptions) {
    return this.postRepeatable<string>('oms/object/image/upload', request, undefined, { ...asText, ...options });
  }
  /** Lists the files in a folder. The first entry is the folder itself. */
  getBucketData(prefix: string) {
    return this.get<StoredFile[]>('document/image/list', { prefix });
  }
}
