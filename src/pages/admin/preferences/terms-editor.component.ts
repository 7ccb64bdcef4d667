import { Component, input, model, ViewEncapsulation } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { QuillEditorComponent } from 'ngx-quill';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import './editor-icons';

const FORMATS = [
  { format: 'bold', label: text('Bold') },
  { format: 'italic', label: text('Italic') },
  { format: 'underline', label: text('Underlined') },
  { format: 'list', value: 'bullet', label: text('List') },
  { format: 'list', value: 'ordered', label: text('Numbered list') },
];

/** Edits text with the few formats that printed documents support. The editor is large, so load this component only when it is needed. */
@Component({
  selector: 'app-terms-editor',
  imports: [FormsModule, IonIcon, QuillEditorComponent],
  styleUrl: './terms-editor.component.css',
  encapsulation: ViewEncapsulation.None,
  template: `
    <quill-editor
      theme="default"
      [sanitize]="true"
      [formats]="names"
      [placeholder]="t('Enter text here')"
      (onEditorCreated)="addAttributes($event.root)"
      [ngModel]="markup()"
      (ngModelChange)="markup.set($event ?? '')"
    >
      <div quill-editor-toolbar role="toolbar">
        @for (format of formats; track format.label) {
          <button type="button" [class]="'ql-' + format.format" [attr.value]="format.value" [attr.aria-label]="t(format.label)">
            <ion-icon [name]="format.value ?? format.format" />
          </button>
        }
      </div>
    </quill-editor>
  `,
})
export class TermsEditorComponent {
  readonly label = input.required<string>();
  readonly markup = model.required<string>();
  readonly t = t;
  readonly formats = FORMATS;
  readonly names = FORMATS.map(({ format }) => format);

  /** Sets the attributes for screen readers, because the editor doesn't. */
  addAttributes(field: HTMLElement): void {
    const attributes = { role: 'textbox', 'aria-multiline': 'true', 'aria-label': this.label() };
    for (const [name, value] of Object.entries(attributes)) field.setAttribute(name, value);
  }
}
