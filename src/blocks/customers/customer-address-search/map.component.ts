import {
  afterNextRender,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  ViewEncapsulation,
} from '@angular/core';
import pin from '@phosphor-icons/core/fill/map-pin-fill.svg' with { loader: 'text' };
import { control, divIcon, map as createMap, type Map, marker as createMarker, tileLayer } from 'leaflet';
import { settings } from '#core/backend/settings';
import { t } from '#core/words/translation';
import type { Position } from '#blocks/addresses/places';

const START: Position = { lat: 12.9716, lng: 77.5946 };
const ZOOM = 15;
/** Of the coordinates in degrees. The sixth decimal is about 10 cm. */
const DECIMALS = 6;

const rounded = ({ lat, lng }: Position): Position => ({ lat: Number(lat.toFixed(DECIMALS)), lng: Number(lng.toFixed(DECIMALS)) });

/** A map with a marker, which the user drags or moves with a tap on the map. */
@Component({
  selector: 'app-map',
  template: '',
  styleUrl: './map.component.css',
  encapsulation: ViewEncapsulation.None,
})
export class MapComponent {
  readonly position = input<Position>();
  readonly moved = output<Position>();
  /** The map tiles can't be loaded, so there is nothing to see. */
  readonly failed = output();

  private readonly map = signal<Map | undefined>(undefined);
  private readonly marker = createMarker(START, {
    draggable: true,
    icon: divIcon({ className: 'vm-pin', html: pin, iconSize: [40, 40], iconAnchor: [20, 38] }),
  });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      const map = createMap(host, { center: this.position() ?? START, zoom: ZOOM, zoomControl: false });
      control.zoom({ zoomInTitle: t('Zoom in'), zoomOutTitle: t('Zoom out') }).addTo(map);
      map.attributionControl.setPrefix(false);
      map.on('click', ({ latlng }) => this.moved.emit(rounded(latlng.wrap())));
      this.marker.on('dragend', () => this.moved.emit(rounded(this.marker.getLatLng().wrap())));
      const tiles = tileLayer(settings.MAP_TILES, { attribution: settings.MAP_ATTRIBUTION }).addTo(map);
      const fail = () => this.failed.emit();
      tiles.once('tileerror', fail).once('tileload', () => tiles.off('tileerror', fail));
      // a dialog gets its final size after the map was created
      const size = new ResizeObserver(() => map.invalidateSize());
      size.observe(host);
      this.map.set(map);
      destroyed.onDestroy(() => {
        size.disconnect();
        map.remove();
      });
    });
    effect(() => {
      const map = this.map();
      const position = this.position();
      if (!map) return;
      if (!position) return void this.marker.remove();
      this.marker.setLatLng(position).addTo(map);
      map.setView(position);
    });
  }
}
