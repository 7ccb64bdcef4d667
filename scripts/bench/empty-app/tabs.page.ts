import { Component } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { IonTabs } from '@ionic/angular/ion-tabs';
import { addIcons } from 'ionicons';
import { ellipse, square, triangle } from 'ionicons/icons';

addIcons({ ellipse, square, triangle });

@Component({
  imports: [IonIcon, IonLabel, IonTabBar, IonTabButton, IonTabs],
  template: `
    <ion-tabs>
      <ion-tab-bar slot="bottom">
        <ion-tab-button tab="first"><ion-icon name="triangle" /><ion-label>First</ion-label></ion-tab-button>
        <ion-tab-button tab="second"><ion-icon name="ellipse" /><ion-label>Second</ion-label></ion-tab-button>
        <ion-tab-button tab="third"><ion-icon name="square" /><ion-label>Third</ion-label></ion-tab-button>
      </ion-tab-bar>
    </ion-tabs>
  `,
})
export default class TabsPage {}
