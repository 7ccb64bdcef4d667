import { Component, computed, input } from '@angular/core';
import { t } from '#core/words/translation';

/** The recommendation and the warranty on an invoice. */
@Component({
  selector: 'app-invoice-notes',
  styles: ':host { display: block }',
  template: `
    @for (note of notes(); track note.heading) {
      <section>
        <h2>{{ note.heading }}</h2>
        <p>
          <bdi>{{ note.text }}</bdi>
        </p>
      </section>
    }
  `,
})
export class InvoiceNotesComponent {
  readonly recommendation = input<string>();
  readonly warranty = input<string>();

  readonly notes = computed(() =>
    [
      { heading: t('Garage recommendation'), text: this.recommendation() },
      { heading: t('Warranty'), text: this.warranty() },
    ].filter(({ text }) => text),
  );
}
