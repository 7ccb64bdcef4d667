import { Component } from '@angular/core';

@Component({
  selector: 'app-logo',
  template: `
    <img src="assets/logo.svg" width="70" height="80" alt="" />
    <b>Velmora</b>
  `,
  host: { class: 'vm-logo' },
})
export class LogoComponent {}
